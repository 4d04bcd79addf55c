#pragma once

#include <QString>

#include "outputs/quillnet/QuillnetWire.h"

/// The console's side of a Quillnet security domain: the domain's name, its three keys, and the envelopes that are
/// signed or encrypted with them. A counter in every signed envelope keeps old ones that were meant for this console
/// from being played again. Belongs to the network thread.
///
/// Keys are read from the settings and never written there. An envelope that cannot be made, for lack of a payload or a
/// fitting key, comes out empty.
class QuillnetSecurity {
  public:
    static constexpr qsizetype keySize = 32;

    /// The boot nonce is another one at every start, so that the counter never repeats itself.
    QuillnetSecurity(std::uint32_t deviceId, std::uint32_t bootNonce);

    /// The domain of the settings; where they have none, or to leave it, one of the console's own with a fresh key.
    void LoadSecurity(bool regenerate);
    /// Nobody else has the console's key yet, so that it hears no station whatever the domain is called.
    bool IsAlone() const { return !localKey_.isEmpty() && userKey == localKey_; }
    /// A key is the one that every device knows: nothing secret may be told.
    bool IsUnsecured() const;
    /// The screen hears of it.
    void SetDomainName(const QString& name);
    const QString& domainName() const { return domainName_; }
    const QByteArray& KeyOf(quillnet::Level level) const {
        return level == quillnet::Level::Admin ? adminKey : userKey;
    }

    QByteArray userKey;
    QByteArray adminKey;     ///< may change the keys and the domain
    QByteArray recoveryKey;  ///< only decrypts

    /// To whom an envelope goes, with his counter as it was last seen.
    struct Recipient {
        std::uint32_t id;
        std::uint64_t counter;
    };
    QByteArray BuildSignedEnvelope(const Recipient& to, QByteArrayView payload, const QByteArray& key);
    QByteArray BuildDigestEnvelope(const Recipient& to, QByteArrayView payload, const QByteArray& key);
    static QByteArray BuildEncryptedEnvelope(QByteArrayView payload, const QByteArray& key);
    /// The envelope of an announce, with the domain's name and the ids of its keys.
    QByteArray BuildAnnouncedDomain();

    struct Opened {
        enum class Verdict {
            Forged,     ///< the key is unknown or the tag wrong
            Misplaced,  ///< it was made for another datagram, or long ago
            Genuine,
        };
        Verdict verdict;
        quillnet::Level level = quillnet::Level::Nobody;
        std::uint64_t senderCounter = 0;
        QByteArrayView payload = {};
    };
    Opened OpenSignedEnvelope(QByteArrayView content, const quillnet::Header& header) const;
    /// Empty when it cannot be read.
    QByteArray OpenEncryptedEnvelope(QByteArrayView content) const;

  private:
    QByteArray MakeSignedPart(const Recipient& to, QByteArrayView payload);

    const std::uint32_t deviceId_;
    std::uint64_t counter_;
    QString domainName_;
    QByteArray localKey_;  ///< that the console made for itself
};
