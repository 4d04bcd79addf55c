#pragma once

#include <QByteArray>
#include <QColor>
#include <QObject>
#include <QTimer>
#include <array>
#include <atomic>
#include <memory>
#include <mutex>

class AcnTcpClient;
class DmxPortLink;
class HardwareReports;

/// The console's keys, faders, encoders and lamps, and the sockets on its back, as the hardware server offers them. The
/// file "hardware_ip" in the product's folder names the server; without it the link stays idle, and nothing here fails.
///
/// It lives on the GUI thread, from the system start to the shut-down. There it tells what the operator does, with no
/// lock held, and every 20 ms sends the lamps and settings that changed. It never takes the engine lock, and
/// never waits for the server.
class HardwareInterface : public QObject {
    Q_OBJECT

  public:
    static constexpr int firstIndicatorLed = 46;  ///< those before it belong to the keys and encoders
    static constexpr int ledCount = 49;

    /// Made before the network thread starts, and deleted before that ends.
    HardwareInterface();
    /// The lamps go dark.
    ~HardwareInterface() override;

    // --- On the GUI thread ---

    void setLed(int led, const QColor& colour, int level);
    void setIndicatorLed(int indicator, int red, int level);
    void setBacklight(int level);
    void setDMXFlavor(int flavor);
    /// Port A is 0.
    void setDMXPortEnabled(int port, bool isEnabled);
    void setSerialMode(int mode);
    /// While a test runs the indicators are its own.
    void setHardwareTestActive(bool isActive) { isHardwareTestActive_ = isActive; }
    /// Emits faderMoved for every fader whose position is known: for whoever begins to listen.
    void reportFaders();
    void tick();

    // The hardware server has no property for these two: they are only noted.
    void requestPowerOff() { isPowerOffRequested_ = true; }
    void requestRestart() { isRestartRequested_ = true; }
    bool isPowerOffRequested() const { return isPowerOffRequested_; }
    bool isRestartRequested() const { return isRestartRequested_; }

    // --- From every thread. What is sent while the server is away is lost; only serial bytes wait for it. ---

    bool isConnected() const;
    /// The first channel of port A is 0, that of port B 512.
    void sendDMXData(QByteArrayView levels, int firstChannel);
    void sendMidiData(QByteArrayView bytes);
    void sendSerialData(QByteArrayView bytes);
    QByteArray readSerialInput(qsizetype most);

    QByteArray dmxInput() const;
    /// A byte for each contact; 0 while it is open.
    QByteArray contactInputs() const;
    QString consoleRevision() const;
    QString satellite0Revision() const;
    QString satellite1Revision() const;
    int boardRevision() const;
    int jumpers() const;
    /// With the MIDI bytes and the contacts, which the engine's tick fetches.
    HardwareReports& reports() const { return *reports_; }

  signals:
    // Keys, faders and encoders count from 0.
    void keyChanged(int key, bool isDown);
    void faderMoved(int fader, int level);
    void encoderTurned(int encoder, int steps);

  private:
    /// Bytes that the server keeps for the console.
    struct Block {
        int property;
        QByteArray bytes;
        bool isMarked = true;  ///< the next tick sends it

        void Change(qsizetype at, QByteArrayView newBytes);
    };

    void connectToHardware();
    void emitControls();
    void refreshIndicators();
    void sendSerialOutput();
    void sendWithLength(int property, QByteArrayView bytes);

    Block ledImage_;
    Block backlight_;
    Block dmxFlavor_;
    Block dmxPortEnables_;
    Block serialMode_;
    bool isHardwareTestActive_ = false;
    bool isPowerOffRequested_ = false;
    bool isRestartRequested_ = false;
    unsigned readyTicks_ = 0;
    int login_ = 1;  ///< the one whose server has the blocks that are not marked
    QTimer tickTimer_;

    std::array<std::atomic<bool>, 2> isPortActive_{};  ///< DMX went there since the indicators were refreshed
    std::mutex serialMutex_;
    QByteArray serialOutput_;
    const std::shared_ptr<HardwareReports> reports_;  ///< with the network thread
    const std::unique_ptr<DmxPortLink> dmxPorts_;
    AcnTcpClient* client_ = nullptr;  ///< the network thread's
};

/// Null before the system start, after the shut-down, and on a console that only lends its keys to another one.
inline std::unique_ptr<HardwareInterface> hardwareInterface;
