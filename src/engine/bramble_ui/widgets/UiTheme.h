#pragma once

#include <QColor>
#include <QFont>
#include <QLinearGradient>
#include <QPen>
#include <array>

/// A coloured fill with the text and outline that go with it. Most faces use `middle` as a flat fill.
struct Look {
    Look(QColor top, QColor middle, QColor bottom, QColor text, QColor border);

    QColor top, middle, bottom, text, border;
    QLinearGradient gradient;  ///< top to bottom of whatever it fills
};

/// The fonts, colours and radii of the touch screen; painters take them from here and from nowhere else.
/// There is one, reached through theme(). It is made at the first use, which must come after the application object
/// exists, and never changes. GUI thread only.
class UiTheme {
  public:
    UiTheme();

    /// Prepares the fixture cells' layouts for a grid of this size; see GridCellLayout.
    static void buildCellLayouts(qreal width, qreal height);

    /// The look of a playlist row in run state 0 to 6; any other state looks idle.
    const Look& playlistLook(int runState) const;
    /// The outline of such a row.
    QPen playlistPen(int runState) const;
    /// The outline of whatever is selected or current.
    QPen highlightPen() const;

    QFont font10px, font12px, font14px, font18px, font22px, font70px, font100px, handwritingFont;

    QColor backgroundColor = Qt::black;
    QColor highlightColor = Qt::red;
    QColor valueColor = Qt::white;
    QColor captionColor{180, 180, 180};
    QColor scaleColor{90, 90, 90};  ///< ticks, cross-hairs and the outline of what is empty
    QColor editedColor = Qt::red;   ///< a value that waits to be applied
    QColor differingColor = Qt::darkGray;
    QColor deleteColor = Qt::red;
    QColor hintColor{231, 173, 0};
    QColor levelTextOrange{255, 127, 0};
    QColor levelTextCream{255, 223, 132};
    /// By LevelSource.
    std::array<QColor, 7> levelTextColors{Qt::gray,  Qt::red,         Qt::magenta,   Qt::cyan,
                                          Qt::green, levelTextOrange, levelTextCream};
    QColor ownTimeColor = Qt::yellow;  ///< frames a family that has a fade time of its own
    QColor statusGreen{64, 255, 64};
    QColor aerialCellPen = Qt::darkGray;
    QColor aerialCellAltPen = Qt::red;
    QColor aerialLevelColor = Qt::yellow;
    QColor bubbleColor{40, 40, 40};
    QColor faderColor = Qt::blue;
    QColor entryColor = Qt::white;  ///< behind typed text
    QColor entrySelectionColor{150, 200, 255};

    Look upLook{QColor::fromRgbF(0.2118644f, 0.2909605f, 0.3921569f),
                {60, 60, 60},
                QColor::fromRgbF(0.3137255f, 0.3305085f, 0.2352941f),
                Qt::white,
                Qt::black};
    Look downLook{QColor::fromRgbF(0.5490196f, 0.3757062f, 0.2352941f),
                  {140, 0, 0},
                  QColor::fromRgbF(0.4661017f, 0.2352941f, 0),
                  Qt::white,
                  Qt::red};
    Look disabledLook{{153, 153, 153}, {153, 153, 153}, {153, 153, 153}, {128, 128, 128}, {90, 90, 90}};
    Look controlLook{Qt::black, {10, 10, 10}, Qt::black, Qt::white, Qt::darkGray};
    Look greyControlLook{Qt::lightGray, {80, 80, 80}, Qt::lightGray, Qt::white, Qt::darkGray};

    Look playlistKind0Look{{50, 50, 50}, {40, 40, 40}, {50, 50, 50}, Qt::white, {40, 40, 40}};
    Look playlistKind1Look{{100, 40, 40}, {80, 40, 40}, {100, 40, 40}, Qt::white, {40, 40, 40}};
    Look playlistKind2Look{{170, 170, 0}, {150, 150, 0}, {130, 130, 0}, Qt::white, {40, 40, 40}};
    Look playlistKind3Look{{0, 80, 0}, {0, 100, 0}, {0, 80, 0}, Qt::white, {40, 40, 40}};
    Look playlistKind4Look{{55, 55, 55}, {100, 100, 100}, {55, 55, 55}, Qt::white, Qt::darkGray};
    Look playlistKind5Look{{80, 0, 0}, {100, 0, 0}, {80, 0, 0}, Qt::white, {40, 40, 40}};
    Look playlistKind6Look{Qt::black, Qt::black, Qt::black, Qt::red, Qt::yellow};

    qreal cornerRadius = 5;
    qreal listRowRadius = 5;
    qreal controlRadius = 5;
    qreal penWidth = 1;
    qreal padding = 5;
    qreal gap = 2;
    QLinearGradient glossGradient;

    // The hardware test.
    QColor testBackground{20, 0, 0};
    std::array<QColor, 7> testTargetColors{Qt::red,  QColor(255, 127, 0), Qt::yellow, Qt::green,
                                           Qt::blue, QColor(255, 0, 127), Qt::magenta};
    std::array<QColor, 4> testStateColors{Qt::black, Qt::yellow, Qt::green, Qt::red};

    // The lamps of the control surface.
    QColor ledRed{192, 64, 64};
    QColor ledGreen{64, 192, 64};
    QColor ledBlue{64, 64, 255};
    QColor ledOrange{255, 150, 32};
    QColor ledDim{64, 64, 64};
    QColor keyIdleColor = ledDim;
    QColor keyActiveColor = ledBlue;
    QColor keyEditingColor = ledOrange;
    QColor keyHelpColor = ledGreen;

    QColor intensityColor{255, 153, 51};
    QColor colorFamilyColor{127, 101, 171};
    QColor positionColor{41, 180, 115};
    QColor shapeColor{186, 29, 116};
    QColor groupColor{27, 117, 187};
    QColor playbackModeColor{100, 127, 0};
    QColor recordModeColor{127, 0, 0};
    QColor intensityDark = intensityColor.darker(150);
    QColor colorFamilyDark = colorFamilyColor.darker(150);
    QColor positionDark = positionColor.darker(150);
    QColor shapeDark = shapeColor.darker(150);
    QColor groupDark = groupColor.darker(150);
    QColor playbackModeDark = playbackModeColor.darker(150);
    QColor recordModeDark = recordModeColor.darker(150);
    /// By family: intensity, colour, position, shape, and groups as the fifth.
    std::array<QColor, 5> familyColors{intensityColor, colorFamilyColor, positionColor, shapeColor, groupColor};
    std::array<QColor, 5> familyDarkColors{intensityDark, colorFamilyDark, positionDark, shapeDark, groupDark};

    QColor encoderAColor{232, 232, 0};
    QColor encoderBColor{255, 0, 0};
    QColor encoderCColor{0, 255, 0};
    QColor encoderDColor{0, 0, 255};
    std::array<QColor, 4> encoderColors{encoderAColor, encoderBColor, encoderCColor, encoderDColor};
};

const UiTheme& theme();
