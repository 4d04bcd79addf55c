#pragma once

#include <functional>

#include "bramble_ui/frame/BasePanel.h"

/// A column of large buttons, one for each place or kind of an operation on shows, and Cancel. Every button hides it.
class PanelUtility_LocationChooser : public BasePanel {
    Q_OBJECT

  public:
    /// One without a value leaves its row empty.
    struct Choice {
        QString value{}, label{};
        std::function<void()> chosen{};
    };

    /// Covers the page, and is hidden.
    PanelUtility_LocationChooser(BasePanel* page, std::vector<Choice> choices);

    void build() override;
    void activate(QVariant) override {}
    void buttonDown(QVariant value) override;

  private:
    std::vector<Choice> choices_;
};
