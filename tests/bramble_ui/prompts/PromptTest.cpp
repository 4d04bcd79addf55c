/*
 * Puts a Prompt into a bare scene and answers its questions by touching keys, typing or turning
 * encoders. The fixture is also the host of the popups: the prompt hands it a panel in showPopup,
 * the helpers find the visible keys in the scene, and the callback from keep adds each value to
 * answers, which the tests compare. A test that asks more than once has to empty answers or expect
 * the values in the order they came.
 */
#include "bramble_ui/ShownMessage.h"
#include "bramble_ui/frame/PopupHost.h"
#include "bramble_ui/prompts/BaseSettingsPanel.h"
#include "bramble_ui/prompts/EntryPanel.h"
#include "bramble_ui/prompts/FormRows.h"
#include "bramble_ui/prompts/Prompt.h"
#include "bramble_ui/widgets/TouchedScene.h"
#include "core/ConsoleControls.h"

using Format = PanelFieldDataFormat;
using testing::HasSubstr;
using testing::Not;

namespace {
class PromptTest : public TouchedScene, PopupHost {
  protected:
    /// Touches the keys that have these values, one blank apart; "OK" and "Cancel" by their names.
    void touch(const QString& keys) {
        // Items are gathered again for each key, since a touch can open or close a panel. Hidden
        // keys don't count, and _ stands for a blank, which already parts the keys here.
        for (const QString& key : keys.split(' ')) {
            const auto items = scene.items();
            const auto found = std::ranges::find_if(items, [&](QGraphicsItem* item) {
                const auto* const button = dynamic_cast<GraphicsButton*>(item);
                return button != nullptr && button->isVisible() &&
                       (sameId(button->buttonValue(), key == "_" ? " " : key) || button->name() == key);
            });
            ASSERT_NE(found, items.end()) << key.toStdString();
            tap(*found);
        }
    }
    void type(const QString& text) {
        for (const QChar letter : text) {
            QKeyEvent event(QEvent::KeyPress, letter == '\n' ? Qt::Key_Return : letter.toUpper().unicode(), {}, letter);
            EXPECT_TRUE(asking.takeKeyEvent(&event));
        }
    }
    static QString entry() { return std::as_const(*EntryPanel::visibleEntry()).entry().text(); }
    Prompt::ValueTaker keep() {
        return [this](const QVariant& value) { answers += value; };
    }
    void askText(Format format, const QString& initial = {}) {
        asking.askText(&asker, "Name", initial, format, keep());
    }
    void look(const QString& name) {
        const QString target = qEnvironmentVariable("TESSARY_SCREENSHOTS");
        EXPECT_TRUE(target.isEmpty() || view.grab().save(target + "/prompt_" + name + ".png"));
    }

    // Each popup goes above the earlier ones, and shown keeps the latest for tests that press
    // console keys on it.
    void showPopup(BasePanel* popup) override {
        popup->setZValue(++top);
        popup->setPanelVisible(true);
        shown = popup;
    }
    void closePopup(BasePanel* popup) override { popup->setPanelVisible(false); }
    bool isPopupOpen(const BasePanel* popup) const override { return popup->isVisible(); }

    int top = 0;
    BasePanel* shown = nullptr;
    Prompt asking{*this, nullptr, scene.sceneRect(), screen};
    QObject asker;
    QVariantList answers;
};

TEST_F(PromptTest, TheKeypadTypesByItsFormat) {
    // A typed digit replaces the initial value, which is first brought into range: 5000 opens as
    // 1000. Digits that would go above the range do nothing: 101 stays 10, LEFT and BACK then
    // remove the 1, and 0 is left. PLUSMINUS adds at first; pressed again it drops what was added
    // and subtracts, so 10, 5 and 2 give 10 - 2 = 8. 23:59:59 plus 5 stops at 86399 seconds. OK
    // doesn't accept an address of three numbers, which stays open for the fourth.
    const struct {
        Format format;
        QVariant initial;
        const char *opens, *keys;
        QVariant answer;
    } cases[] = {
        {Format::OneTo1000, 5000, "1000", "0 7 OK", 7},
        {Format::OneTo1000, 0, "1", "BACK OK", 1.0},
        {Format::OptionalOneTo10, -1, "1", "BACK OK", -1},
        {Format::ZeroTo100, 5, "5", "1 0 1 LEFT BACK OK", 0},
        {Format::Seconds, 3.0, "3", "1 0 PLUSMINUS 5 OK", 15.0},
        {Format::Seconds, 3.0, "3", "1 0 PLUSMINUS 5 PLUSMINUS 2 OK", 8.0},
        {Format::Seconds, 3.0, "3", "2 3 : 5 9 : 5 9 PLUSMINUS 5 OK", 86399.0},
        {Format::Seconds, 3.0, "3", "1 : OK", {}},
        {Format::OptionalSeconds, -1.0, "0", "BACK OK", -1},
        {Format::Longitude, 48.85, "48.85", "PLUSMINUS 4 8 . 8 5 OK", -48.85},
        {Format::Longitude, -0.1167, "-0.1167", "PLUSMINUS 8 7 . 6 OK", -87.6},
        {Format::Latitude, 120.0, "", "9 1 OK", 9.0},
        {Format::IpAddress, "10.0.0.1", "10.0.0.1", "1 . 2 . 3 OK . 2 5 6 OK", "1.2.3.25"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.keys);
        answers.clear();
        asking.askNumber(&asker, "Value", c.initial, c.format, keep(), [this] { answers += QVariant(); });
        EXPECT_EQ(entry(), c.opens);
        look("keypad");
        touch(c.keys);
        ASSERT_EQ(answers.size(), 1);
        EXPECT_EQ(answers.front().toString(), c.answer.toString());
        // As text 1 and 1.0 are alike, so the type is compared too: a typed 7 is an int here,
        // while an emptied OneTo1000 gives a double.
        EXPECT_EQ(answers.front().typeId(), c.answer.typeId());
        EXPECT_FALSE(asking.isEntryOpen());
    }
}

TEST_F(PromptTest, TheCommaOfANumberPadIsAPoint) {
    for (const auto& [format, typed] :
         {std::pair(Format::Seconds, "1,5\n"), {Format::Latitude, "47,5\n"}, {Format::IpAddress, "10,0,0,7\n"}}) {
        asking.askNumber(&asker, "Value", {}, format, keep());
        type(typed);
    }
    EXPECT_EQ(answers, QVariantList({1.5, 47.5, "10.0.0.7"}));
}

TEST_F(PromptTest, TheKeyboardBeginsWordsWithACapital) {
    const HeldClock clock;
    askText(Format::Text);
    // The first letter is a capital by itself. Two SHIFTs in a row hold the capitals for END, and
    // one more lets go of them for the s.
    touch("A c t _ NUMBERS 1 2 _ SHIFT SHIFT E N D SHIFT s");
    look("keyboard");
    shown->buttonDown(ConsoleKey::edit);
    EXPECT_EQ(answers, QVariantList{"Act 12 ENDs"});
}

TEST_F(PromptTest, TheKeyboardRefusesWhatItsFormatDoesNot) {
    // Return on an empty required name gives no answer, so typing goes on. A show name loses
    // characters such as / and : but keeps its dots, a password stops at 32 characters, and a
    // begun MIDI byte is filled up: 0x becomes 0x00.
    const std::tuple<Format, QString, QString> cases[] = {
        {Format::ShowName, "../A:b\\ 1.2@\n", "..Ab 1.2"},
        {Format::ShowName, "O'Neill #2! – <Märchen>|Тур 劇\n", "O'Neill #2! – MärchenТур 劇"},
        {Format::RequiredName, "\nAb-1\n", "b1"},
        {Format::Password, QString(40, 'a') + '\n', QString(32, 'a')},
        {Format::Password, "HO-tel 1\n", "HOtel1"},
        {Format::MidiBytes, "0x90 g0x\n", "0x90 0x00 "},
        {Format::MidiBytes, "0x90 0x40\n", "0x90 0x40 "},
    };
    for (const auto& [format, typed, answer] : cases) {
        askText(format);
        type(typed);
        EXPECT_EQ(std::exchange(answers, {}), QVariantList{answer}) << typed.toStdString();
    }
}

TEST_F(PromptTest, APasswordReachesNeitherTheLogNorTheNextQuestion) {
    askText(Format::Password, "old");
    touch("q z OK");
    askText(Format::Password);
    touch("q z Cancel");
    EXPECT_EQ(answers, QVariantList{"qz"});
    askText(Format::ShowName, "A+B");
    // An initial name with a character that the format refuses is left out as a whole, and nothing
    // of the password before it may stay.
    EXPECT_EQ(entry(), "");
    const std::string log = logText().toStdString();
    EXPECT_THAT(log, HasSubstr("Keyboard edit complete  []"));
    for (const char* secret : {"old", "q", "z"}) EXPECT_THAT(log, Not(HasSubstr(secret)));
}

TEST_F(PromptTest, AMessageWaitsUntilTheOneBeforeItIsAnswered) {
    const auto ask = [this](QObject* who, const QString& question) {
        asking.askYesNo(who, question, [=, this] { answers += question; });
    };
    ask(&asker, "Delete this show?");
    look("question");
    // The same text waits only once, so a single ok clears it. The question of gone is dropped
    // together with its owner.
    for (int time = 0; time < 3; ++time) asking.showMessage("Something else");
    auto gone = std::make_unique<QObject>();
    ask(gone.get(), "Release all?");
    gone.reset();
    touch("yes");
    EXPECT_EQ(ShownMessage(scene), "Something else");
    asking.showMessage("Something else");
    touch("ok");
    EXPECT_EQ(ShownMessage(scene), "") << "it was said once, and nobody wants to know the last one's answer";
    EXPECT_EQ(answers, QVariantList{"Delete this show?"});
    answers.clear();

    const Prompt::Notice upload = asking.showProgress(&asker, "Sending", [this] { answers += "cancelled"; });
    asking.setProgress(upload, 0.5);
    look("progress");
    asking.askYesNo(&asker, "First?", [&] { ask(&asker, "Second?"); });
    // Closing the progress by code doesn't call its cancel callback. It makes way for the first
    // question, whose answer asks the next one while it is still being handled.
    asking.close(upload);
    touch("yes");
    EXPECT_EQ(ShownMessage(scene), "Second?");
    touch("yes");
    asking.close(asking.showProgress(&asker, "Sending", [this] { answers += "cancelled"; }));
    EXPECT_EQ(answers, QVariantList{"Second?"});
    EXPECT_EQ(ShownMessage(scene), "");
}

TEST_F(PromptTest, OfTheMessagesOfANightTheNewestWaitAndNoQuestionIsLost) {
    asking.askYesNo(&asker, "Release all?", {});
    asking.askYesNo(&asker, "Delete this show?", {});
    // Only the ten newest messages wait, 490 to 499, while the older question keeps its place
    // before them.
    for (int hour = 0; hour < 500; ++hour) asking.showMessage(QString("It is %1").arg(hour));
    touch("yes");
    EXPECT_EQ(ShownMessage(scene), "Delete this show?");
    touch("yes");
    EXPECT_EQ(ShownMessage(scene), "It is 490");
    for (int message = 0; message < 10; ++message) touch("ok");
    EXPECT_EQ(ShownMessage(scene), "");
}

TEST_F(PromptTest, ATimecodeIsSetByEncodersAndTheirKeys) {
    asking.askDateTime(&asker, "Timecode", {QTime(1, 2, 3, 500), true}, keep());
    look("timecode");
    // Two ticks of the first encoder turn hour 1 into 3, and the key of the second sets the
    // minutes to 0. The 500 ms come back as 495, so a timecode doesn't keep each millisecond.
    shown->encoderTick(0, 2);
    shown->buttonDown(ConsoleKey::encoderA + 1);
    touch("done");
    EXPECT_EQ(answers, QVariantList{QTime(3, 0, 3, 495)});
}

TEST_F(PromptTest, ATypedNumberComesIntoItsRowAsAnEdit) {
    struct Page : BaseSettingsPanel {
        using BaseSettingsPanel::BaseSettingsPanel;
        using BaseSettingsPanel::fields;
    };
    auto* const page = new Page(nullptr, scene.sceneRect(), screen);
    page->build();
    page->fields()->clampsNumbers = true;
    addRows(page->form(), {{.id = 1,
                            .label = "Lights",
                            .value = 10,
                            .format = Format::OneTo2500,
                            .minimum = 1,
                            .maximum = 680,
                            .encoder = 0,
                            .entryButton = true}});
    page->form()->openEditorForEncoder(0);
    EXPECT_TRUE(page->fields()->isOpen());
    // The format lets 2500 through, but the row ends at 680 and clampsNumbers is set, so the value
    // becomes 680 and one tick down leaves 679.
    type("2500\n");
    EXPECT_FALSE(page->fields()->isOpen());
    page->encoderTick(0, -1);
    EXPECT_EQ(page->form()->propertyValue(1), 679);
    EXPECT_TRUE(page->form()->isPropertyEdited(1));
    touch("settings_apply");
    EXPECT_FALSE(page->form()->isPropertyEdited(1));
}
}  // namespace
