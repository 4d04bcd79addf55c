/*
 * Makes the encoders' click sounds as WAV files computed from formulas. MakeClicks goes through
 * four encoders with two pitches each, Click shapes and packs the samples, and the names written
 * are returned.
 */
#include <QDataStream>
#include <cmath>
#include <numbers>

#include "Makers.h"
#include "Table.h"

namespace {
constexpr quint32 sampleRate = 44100;
// Multiplied before dividing: 1323000 / 1000 = 1323 samples, which last 30 ms.
constexpr quint32 sampleCount = sampleRate * 30 / 1000;

/// A struck tone with one overtone that dies within milliseconds, as a mono wave file of 16 bits.
QByteArray Click(double hertz) {
    constexpr double attack = 0.0003, decay = 0.003, halfScale = 16384;
    std::vector<double> samples;
    double peak = 0;
    for (quint32 i = 0; i < sampleCount; ++i) {
        const double time = static_cast<double>(i) / sampleRate;
        const double angle = 2 * std::numbers::pi * hertz * time;
        const double envelope = std::min(time / attack, 1.0) * std::exp(-time / decay);
        samples.push_back((std::sin(angle) + 0.4 * std::sin(2.7 * angle)) * envelope);
        peak = std::max(peak, std::abs(samples.back()));
    }
    QByteArray file;
    QDataStream out(&file, QIODevice::WriteOnly);
    out.setByteOrder(QDataStream::LittleEndian);
    constexpr quint16 pcm = 1, channels = 1, bytesPerSample = 2, bits = 16;
    // headSize counts what follows the RIFF size apart from the samples: 4 for WAVE, 8 + 16 for
    // the format and 8 for the head of the data.
    constexpr quint32 dataSize = sampleCount * bytesPerSample, formatSize = 16, headSize = 36;
    out.writeRawData("RIFF", 4);
    out << headSize + dataSize;
    out.writeRawData("WAVEfmt ", 8);
    out << formatSize << pcm << channels << sampleRate << sampleRate * bytesPerSample << bytesPerSample << bits;
    out.writeRawData("data", 4);
    out << dataSize;
    // Dividing by the peak brings the loudest sample to 16384 in size, half of what 16 bits hold,
    // whatever the pitch.
    for (const double sample : samples) out << static_cast<qint16>(sample / peak * halfScale);
    return file;
}
}  // namespace

QStringList MakeClicks(const QString& target) {
    QStringList names;
    for (const auto& [encoder, hertz] : {std::pair('A', 1800), {'B', 2000}, {'C', 2250}, {'D', 2500}}) {
        for (const bool isLow : {false, true}) {
            names += QString("sounds/WAV/Click%1%2.wav").arg(encoder).arg(isLow ? "Low" : "");
            WriteFile(target + "/" + names.back(), Click(isLow ? hertz * 0.75 : hertz));
        }
    }
    return names;
}
