#pragma once

#include <QByteArray>
#include <QUdpSocket>
#include <functional>
#include <optional>
#include <vector>

#include "bramble_ui/widgets/GraphicsItemHardwareTest.h"

/// The sequence that tests a console on the factory's jig. The first channels of the console's two DMX outputs switch
/// the jig; what comes back on the DMX input, the contacts and the light sensors is checked and shown on the board. A
/// check that fails never stops the sequence. Its owner calls a step every 200 ms, while no show is open.
class FactoryTest {
  public:
    /// Puts its items on the board, which must outlive it.
    explicit FactoryTest(GraphicsItemHardwareTest& board);

    void start();
    /// False when that was the last one.
    bool step();
    /// Where the factory's station sends the serial number.
    quint16 port() const { return socket_.localPort(); }

  private:
    using State = GraphicsItemHardwareTest::State;
    struct LightLevels {
        int visible, infrared, proximity;
    };
    /// An action, or a check that is made until it holds or has used up its reads.
    struct Step {
        std::function<void()> action{};
        std::function<bool()> check{};
        int reads = 1;
        QStringList items{};  ///< running after an action, passed or failed after a check
        QString status{};     ///< after an action, or a check that passed
        QString failure{};
    };

    static std::optional<LightLevels> readLightSensor();
    std::vector<Step> makeSteps();
    void addContactSteps(std::vector<Step>& steps, int contact);
    void mark(const QStringList& items, State state);
    void judge(const QString& item, bool hasPassed) { mark({item}, hasPassed ? State::Passed : State::Failed); }

    void switchJig(std::initializer_list<int> channels, bool withRamp = false);
    void sendB(qsizetype first, QByteArrayView rest);
    bool isEchoed(const QByteArray& frame, qsizetype first) const;
    void prepare();
    void burnSerialNumber();
    void checkLightSensors();

    GraphicsItemHardwareTest& board_;
    const std::vector<Step> steps_;
    std::size_t step_ = 0;
    int reads_ = 0;
    QByteArray frameA_, frameB_;
    QUdpSocket socket_;
    QByteArray reply_;
    std::optional<LightLevels> baseline_;
};
