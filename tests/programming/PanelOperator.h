/*
 * Turns moves on the control panels into keys for the command line, on top of the typing operator.
 * Control and element are packed into one key code, and a fader's position travels as the value of
 * the press. Three looks are put on the first page before a test begins.
 */
#pragma once

#include "programming/TypingOperator.h"
#include "programming/panel/FixedPages.h"
#include "programming/panel/USBDriverClass.h"

/// An operator at the control panels. Look n of the first page has fixture n at full, for n from 1 to 3.
class PanelOperator : public TypingOperator {
  protected:
    enum Control : std::uint32_t {
        LookButton = 0x03,
        FirstRowButton = 0x04,
        FlashButton = 0x06,
        ChooseButton = 0x07,
        GoButton = 0x08,
        BackButton = 0x09,
        PageFader = 0x81,
        WingFader = 0x82,
        FixedFader = 0x83,
        PlaybackFader = 0x85,
        MasterFader = 0x89,
        RateFader = 0x8B,
        CrossFader = 0x8C,
        PageMaster = 0x8D,
    };

    PanelOperator() {
        for (std::uint32_t number = 1; number <= 3; ++number) AddLook(page(), static_cast<int>(number), number);
        Tick();
    }

    static LookClass& AddLook(LookPageClass& page, int number, std::uint32_t fixture) {
        LookClass& look = *page.FindOrCreateItem(number * 1000);
        look.SetType(LookType::Additive);
        // The values are copied, changed and handed back through SetValues(), rather than changed
        // inside the look.
        RowTableClass values = look.values;
        values.AddToRanges(Handle::Attribute(intensityId, fixture).value(), fullLevel);
        look.SetValues(std::move(values));
        return look;
    }
    static LookClass& look(int number) { return *page().FindItemByNumber(number * 1000); }
    // Look button 2 gives 0x14320302; an element above 0xFF would run into the control's byte.
    static Key KeyOf(Control control, std::uint32_t element) { return Key(0x14320000 | control << 8 | element); }

    void Hold(Control control, std::uint32_t element, bool isDown = true, int position = 0) {
        line().ProcessKey({KeyOf(control, element), isDown ? KeyEvent::Press : KeyEvent::Release, position});
        // A press and a release take 300 ms each, so a tap lasts 600.
        Pass(300ms);
    }
    void Tap(Control control, std::uint32_t element) {
        Hold(control, element);
        Hold(control, element, false);
    }
    /// To a position from 0 to 255.
    void Move(Control control, std::uint32_t element, int position) { Hold(control, element, true, position); }
};
