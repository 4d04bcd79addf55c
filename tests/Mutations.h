#pragma once

#include <QByteArrayList>
#include <random>

/// Feeds a parser sound packets with a few wrong bytes, some cut short: they reach further than noise does. The same
/// ones in every run; the sanitisers watch. Each lies in a block of exactly its size, so a read behind it is seen.
template <class Parse>
void FeedMutations(const QByteArrayList& sound, int count, const Parse& parse) {
    constexpr qsizetype headSize = 140;  // levels follow, which may be anything
    std::mt19937 random(20260601);
    const auto below = [&](qsizetype limit) { return static_cast<qsizetype>(random() % static_cast<unsigned>(limit)); };
    while (count-- > 0) {
        QByteArray packet = sound[below(sound.size())];
        for (qsizetype changes = below(6); changes > 0; --changes) {
            packet[below(std::min(packet.size(), headSize))] = static_cast<char>(random());
        }
        if (below(4) == 0) packet.truncate(below(packet.size()));
        const std::vector<char> exact(packet.begin(), packet.end());
        parse(QByteArrayView(exact));
    }
}
