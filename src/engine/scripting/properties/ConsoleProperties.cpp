/*
 * Answers a script's questions about the console as a whole: the system, the setup, the show's
 * defaults and the output routing. GetConsoleProperty picks a table by the first argument, and
 * ReadAll looks up the property names that follow and joins their texts with tabs. The tables pair
 * a name with a small function that formats one setting, many of them made from templates over a
 * member or a pool. Routing differs in that it first gathers the routes and lets a selector choose
 * among them before the properties are read.
 */
#include "scripting/properties/ConsoleProperties.h"

#include "core/Edition.h"
#include "core/EngineState.h"
#include "library/LibraryFileClass.h"
#include "outputs/StreamingDevicesClass.h"
#include "playback/cues/CueListClass.h"
#include "playback/looks/LookPageClass.h"
#include "playback/recording/Recording.h"
#include "programming/EngineSocketClass.h"
#include "programming/SessionClass.h"
#include "scripting/macros/StoredMacroRunner.h"
#include "scripting/properties/ItemProperties.h"
#include "show/ShowFiles.h"
#include "triggers/VariableClass.h"
#include "triggers/timecode/TimecodeClocksClass.h"

namespace {
using Show = const ShowSettings&;

QString Number(int value) { return QString::number(value); }

/// The text at a place of a list; the other one outside it.
QString Choose(int index, std::initializer_list<const char*> texts, const QString& other = {}) {
    // A negative index counts as outside too, so callers can subtract an offset without a check of
    // their own.
    return index >= 0 && index < std::ssize(texts) ? QString(texts.begin()[index]) : other;
}

// Takes a null list, so the result of a failed lookup can be passed straight in.
QString NameOfList(const RunItemListClass* list, const QString& missing = {}) {
    return list == nullptr ? missing : list->name;
}

// The member is a template argument, which makes a plain function for each field that a table can
// hold. Flags come out as 0 or 1.
template <auto field>
QString Integer(Show show) {
    return Number(show.*field);
}
template <auto field>
QString Seconds(Show show) {
    return Decimal(show.*field);
}
template <auto field>
QString Setting(Show show) {
    return Number(show.console.*field);
}
// Bound to the pool variable itself, not to its content, so the pool is looked at when the script
// asks. It must exist by then.
template <const auto& pool>
QString Count(Show) {
    return Number(pool->size());
}
// The index is the text's place in showTexts, so the numbers in the table below have to follow the
// order in which the show keeps them.
template <std::size_t index>
QString ShowText(Show show) {
    return show.showTexts[index];
}

// --- "system" ---

QString FormatLibraryVersion(Show) {
    // Version parts 3, 1 and 20 give "3.1.20"; without a library the text is empty.
    if (fixtureLibrary == nullptr) return {};
    const auto [major, minor, build] = fixtureLibrary->version;
    return QString("%1.%2.%3").arg(major).arg(minor).arg(build);
}

QString NameOfCurrentCueList(Show) {
    const SessionClass* const session = ConsoleSession();
    return session == nullptr ? QString() : NameOfList(cueListPool->Find(session->currentCueList));
}

// When the page noted in the session can't be found, the first page stands in for it.
QString NameOfPanelPage(Show) {
    const SessionClass* const session = ConsoleSession();
    if (session == nullptr) return {};
    const LookPageClass* const page = lookPagePool->Find(session->panelPage);
    return NameOfList(page == nullptr ? lookPagePool->FindFirstPage() : page);
}

// The order of the fields is what a script relies on: 16 internal clocks, then the external
// sources, then a last field that is the text of time zero. Each has a tab behind it, the last one
// included.
QString FormatClocks(Show) {
    constexpr int clocksOfCueLists = 16;
    if (ConsoleSession() == nullptr) return {};
    QString text;
    for (int clock = 0; clock < clocksOfCueLists; ++clock) {
        text += timecodeFormat(timecodeClocks.GetTime(ClockId::Internal(clock)), FrameRate::Fps30) + '\t';
    }
    for (int source = 0; source < ClockId::externalCount; ++source) {
        text += timecodeClocks.FormatExternalTime(source, true, false) + '\t';
    }
    return text + timecodeFormat(0, FrameRate::Fps30) + '\t';
}

// ReadAll turns the words of the script into small letters before it looks them up, so the names
// in these tables are written in small letters.
constexpr Property<ShowSettings> systemProperties[] = {
    {"engineversion", [](Show) { return EngineVersionText(); }},
    {"libraryversion", FormatLibraryVersion},
    {"currentcuelist", NameOfCurrentCueList},
    {"currentlookpage", NameOfPanelPage},
    {"smptetime", FormatClocks},
    {"showname", ShowText<0>},
    {"designer", ShowText<1>},
    {"programmer", ShowText<2>},
    {"venue", ShowText<3>},
    {"electrician", ShowText<4>},
    {"location", [](Show show) { return show.locationName; }},
    {"showfilepath", [](Show) { return currentShowPath; }},
    {"numlookpages", Count<lookPagePool>},
    {"numcuelists", Count<cueListPool>},
    {"numvariablepages", Count<variablePagePool>},
    {"numprofiles", Count<profilePool>},
    {"numfixtures", Count<fixturePool>},
    {"numoutputs", [](Show) { return Number(outputDevices->GetOutputCount()); }},
};

// --- "setup" ---

QString FormatPriorities(Show show) {
    using enum ValueSource;
    // The order here is the order of the fields in the answer, whatever the numbering of
    // ValueSource.
    constexpr std::pair<const char*, ValueSource> sources[] = {
        {"Captured:", Programmer}, {"Channel Master:", InputLevel},
        {"Cue:", CueList},         {"Exclusive Look:", ExclusiveLook},
        {"HTP Look:", HtpLook},    {"LTP Look:", LtpLook},
        {"GM A:", GrandMasterA},   {"GM B:", GrandMasterB},
        {"Parked:", Parked},
    };
    QStringList fields;
    for (const auto& [label, source] : sources) {
        // Read as a signed byte, so that a stored 255 comes out as -1.
        fields += label + Number(static_cast<std::int8_t>(show.priorities[static_cast<std::size_t>(source)]));
    }
    return fields.join(',');
}

// The stored mode is the place in this list, so entries can't be moved or left out. A mode beyond
// the end gives an empty text.
QString NameOfHandleMode(int mode) {
    return Choose(mode, {"Disabled", "Dual Handle Scene A/B", "Dual Handle Playback Crossfader", "Cross Fader",
                         "Dual Handle Scene C/D", "Dual Handle Look Pages 1/2", "Dual Handle Look Page 1/2 Crossfader",
                         "Dual Handle Look Pages A/B", "Dual Handle Look Page A/B Crossfader", "Single Handle Disabled",
                         "Single Handle Playback Master", "Single Handle Crossfader", "In Time / Release Time",
                         "Single Handle Single Scene", "Single Handle Single Scene + Looks",
                         "Dual Handle Scene A/B + Looks", "Dual Handle Scene C/D + Looks"});
}

// Gives for example "Group 12 Front DBO Toggle". The first spare word holds the handle of the
// group's look; if that look is gone, number and label are left out. An unknown blackout mode
// reads "Disabled".
QString FormatGrandMaster(const GrandMaster& master) {
    // Must match the place of "Group " in the list below, whose trailing space leads on to the
    // number.
    constexpr int ofGroup = 4;
    QString text = Choose(master.kind, {"Disabled", "All Fixtures", "Conventionals", "Moving Lights", "Group "});
    const LookClass* const group = lookPool->Find(Handle(static_cast<std::uint32_t>(master.spareWords[0])));
    if (master.kind == ofGroup && group != nullptr) text += FormatThousandths(group->number) + ' ' + group->label;
    return text + " DBO " + Choose(master.blackoutMode, {"Disabled", "Momentary", "Toggle"}, "Disabled");
}

// Banks count from 0 here and from 1 in the property names: "bank1numstacks" reads bank 0.
template <std::size_t bank>
QString CountStacks(Show show) {
    return QString::number(show.paletteLists[bank].size());
}

template <std::size_t bank>
QString FormatStacks(Show show) {
    QString text;
    // Incremented before use, so the stacks are numbered from 1. A look page that no longer exists
    // leaves its name empty.
    for (int position = 0; const ButtonWingPage& stack : show.paletteLists[bank]) {
        text += Number(++position) + " Look Page:" + NameOfList(lookPagePool->Find(stack.lookPage)) +
                " Offset:" + Number(stack.lookOffset) + " Action:" +
                Choose(stack.action,
                       {"Select Fixtures", "Apply Levels", "Select Then Apply", "Apply Palette", "Bump Look"});
    }
    return text;
}

// These are indexes into triggerMacros: both first presses, then both releases, then the two
// together, so FirstUp is 2 and BothDown 4. Another order would read other triggers' macros.
enum Trigger { FirstDown, SecondDown, FirstUp, SecondUp, BothDown };
// Gives the steps in words, a line for each; a script shows up merely as "Script". Its source text
// comes from TriggerScript.
template <Trigger trigger>
QString TriggerCommands(Show show) {
    return DescribeStoredMacro(show.triggerMacros[trigger]);
}
template <Trigger trigger>
QString TriggerScript(Show show) {
    return show.triggerMacros[trigger].script;
}

// Linking isn't stored anywhere here: two sides that happen to have the same level count as
// linked.
bool AreLightsLinked() { return consoleLights[0] == consoleLights[1]; }

// An unknown mode is answered with its number, so 7 gives "7".
QString NameOfLevelEntry(Show show) {
    const int mode = show.console.levelEntryMode;
    return Choose(mode, {"Use Enter Key", "Single Digit", "Two Digit"}, Number(mode));
}

QString NameOfDmxFlavor(Show show) {
    return Choose(show.console.dmxFlavor,
                  {"40Hz", "38Hz", "37Hz", "31Hz", "28Hz", "26Hz", "24Hz", "20Hz", "17Hz", "15Hz", "Calder DX900",
                   "Reserved A", "Reserved B", "Reserved C", "Reserved D"},
                  "Unknown");
}

// The ports start at place 2, so Com1 is stored as 2 and Com8 as 9.
QString NameOfCorlithPort(Show show) {
    return Choose(show.console.corlithPort,
                  {"None", "Direct", "Com1", "Com2", "Com3", "Com4", "Com5", "Com6", "Com7", "Com8"}, "Unknown");
}

// The list begins at personality::british, which is subtracted to make that entry 0. A personality
// below it or past the end gives an empty text.
QString NameOfPersonality(Show) {
    return Choose(consolePersonality - personality::british,
                  {"Vellum Pro", "Light Corvane Pro", "Corvane Classic (EU)", "Corvane Classic (US)", "Windows UI"});
}

// Two entries answer the opposite of what is stored: "consoleholddelta" is 1 while
// cuesOverrideCaptured is off, and "consoleqwerty" is 1 while disableGoSpacebar is off.
// "consoleshowcontrols" has a fixed answer.
constexpr Property<ShowSettings> setupProperties[] = {
    {"priority", FormatPriorities},
    {"abcd",
     [](Show s) -> QString {
         // An unknown mode leaves nothing behind its colon, but the labels stay.
         return "A/B Setup: " + NameOfHandleMode(s.modeWordA) + ", C/D Setup: " + NameOfHandleMode(s.modeWordB);
     }},
    {"grandmasters",
     [](Show s) -> QString {
         return "GM A:" + FormatGrandMaster(s.grandMasters[0]) + ", GM B:" + FormatGrandMaster(s.grandMasters[1]);
     }},
    {"bank1numstacks", CountStacks<0>},
    {"bank2numstacks", CountStacks<1>},
    {"bank3numstacks", CountStacks<2>},
    {"bank4numstacks", CountStacks<3>},
    {"bank1stacks", FormatStacks<0>},
    {"bank2stacks", FormatStacks<1>},
    {"bank3stacks", FormatStacks<2>},
    {"bank4stacks", FormatStacks<3>},
    {"trigger1downcommands", TriggerCommands<FirstDown>},
    {"trigger1upcommands", TriggerCommands<FirstUp>},
    {"trigger2downcommands", TriggerCommands<SecondDown>},
    {"trigger2upcommands", TriggerCommands<SecondUp>},
    {"trigger12downcommands", TriggerCommands<BothDown>},
    {"trigger1downscript", TriggerScript<FirstDown>},
    {"trigger1upscript", TriggerScript<FirstUp>},
    {"trigger2downscript", TriggerScript<SecondDown>},
    {"trigger2upscript", TriggerScript<SecondUp>},
    {"trigger12downscript", TriggerScript<BothDown>},
    {"triggermute", Integer<&ShowSettings::triggerHoldOffSeconds>},
    {"consolelightslinked", [](Show) { return Number(AreLightsLinked()); }},
    {"consolelightslinkedvalue", [](Show) { return AreLightsLinked() ? Number(consoleLights[0]) : "Not Linked"; }},
    {"consolelightsleft", [](Show) { return Number(consoleLights[0]); }},
    {"consolelightsright", [](Show) { return Number(consoleLights[1]); }},
    {"consoleholddelta", [](Show show) { return Number(!show.console.cuesOverrideCaptured); }},
    {"consoleqwerty", [](Show show) { return Number(!show.console.disableGoSpacebar); }},
    {"consolewebserver", Setting<&ConsoleSettings::enableWebServer>},
    {"consoleforceoutputs", Setting<&ConsoleSettings::enableOutputAtStartup>},
    {"consoleupdateblind", Setting<&ConsoleSettings::blindSilentUpdate>},
    {"consoleincludesubs", Setting<&ConsoleSettings::recordIncludesSubs>},
    {"consolelevelentry", NameOfLevelEntry},
    {"consoleusbdmx", NameOfDmxFlavor},
    {"consolecorlith", NameOfCorlithPort},
    {"consolepersonality", NameOfPersonality},
    {"consoleshowcontrols", [](Show) { return QString("Unknown"); }},
    {"looksonplaybacks", Setting<&ConsoleSettings::playbacksAsLookmasters>},
};

// --- "show" ---

QString NameOfColourModel(Show show) {
    // The stored models are multiples of Cmy, so dividing by it gives the place in the list: twice
    // Cmy is 2, "RGB".
    constexpr int step = static_cast<int>(ColorModel::Cmy);
    const int model = show.defaultColourModel;
    // A number that isn't such a multiple goes to place 0, the empty text, and isn't rounded to a
    // neighbouring model.
    return Choose(model % step == 0 ? model / step : 0, {"", "CMY", "RGB", "HSL", "HSL'", "HSV", "HSV'"});
}

// Red, green and blue in decimal, without the alpha part: 0xFF8000 gives "255:128:0".
template <auto field>
QString Colour(Show show) {
    const auto rgb = static_cast<QRgb>(show.*field);
    return QString("%1:%2:%3").arg(qRed(rgb)).arg(qGreen(rgb)).arg(qBlue(rgb));
}

// The wait and its slash appear if there is a wait; otherwise the fade stands alone. A script can
// tell the two forms apart by the slash.
QString FormatMoveInBlackTime(Show show) {
    return (show.newCueMibWaitMs == 0 ? QString() : Decimal(show.newCueMibWaitMs) + '/') +
           Decimal(show.newCueMibFadeMs);
}

// The names are the script's own words and often differ from the fields: "cuelistgoto" reads the
// go time and "cuelisthalt" the back time. "generalgroup" answers "Invalid" when there is no
// current look page.
constexpr Property<ShowSettings> showProperties[] = {
    {"generalcueonly", [](Show show) { return QString(show.cueLoadTracking ? "Track" : "Cue Only"); }},
    {"generalcuerecord",
     [](Show s) { return GetRecordTypeText(RecordMode{s.defaultCueRecordType}, false, liveBuffer); }},
    {"generallookrecord",
     [](Show s) { return GetRecordTypeText(RecordMode{s.defaultLookRecordType}, true, liveBuffer); }},
    {"generalupdownpercent", Integer<&ShowSettings::upDownStepPercent>},
    {"generalonkeypercent", Integer<&ShowSettings::remDimPercent>},
    {"generalcolorspace", NameOfColourModel},
    {"generalgroup", [](Show) { return NameOfList(GetCurrentLookPage(), "Invalid"); }},
    {"generalbackground", Colour<&ShowSettings::defaultListBackground>},
    {"generalforeground", Colour<&ShowSettings::defaultListTextColour>},
    {"cuelistassert", Seconds<&ShowSettings::defaultAssertTimeMs>},
    {"cuelistrelease", Seconds<&ShowSettings::defaultReleaseTimeMs>},
    {"cuelistgoto", Seconds<&ShowSettings::defaultGoTimeMs>},
    {"cuelisthalt", Seconds<&ShowSettings::defaultBackTimeMs>},
    {"cuelistcuetime", Seconds<&ShowSettings::defaultItemTimeMs>},
    {"cuelistloopaction",
     [](Show s) {
         // The stored actions count from 1, so 0 gives the empty first entry.
         return Choose(s.defaultLoopAction, {"", "Jump Out", "Fall Out", "Run Next", "Restart Loop"});
     }},
    {"cuelistgotorecord", Integer<&ShowSettings::recordReassert>},
    {"cuelistreleaserecord", Integer<&ShowSettings::recordReleaseFixtures>},
    {"cuelistmib", Integer<&ShowSettings::newListsSuppressMib>},
    {"cuelistmibtime", FormatMoveInBlackTime},
    {"showsavecheckpoint", Integer<&ShowSettings::checkpointIntervalSeconds>},
    {"showsavenumcheckpoints", Integer<&ShowSettings::checkpointCopyCount>},
    {"showsavearchive", Integer<&ShowSettings::backupMode>},
    {"showsavenumbackups", Integer<&ShowSettings::backupCount>},
    {"showsavemirrorsave", Integer<&ShowSettings::mirrorEnabled>},
    {"showsavemirrorpath", [](Show show) { return show.mirrorFolder; }},
    {"showsavebackuppath", [](Show show) { return show.backupFolder; }},
};

// --- "routing" ---

struct Route {
    // The position counts from 0 across the routes of all devices. The entry is a reference into
    // the output devices' own data, so a Route must not outlive the call that gathered it.
    int position;
    const RouteEntry& entry;
    ProtocolType protocol;
};

// "number" counts from 1, as the "#" selector does, while a plain number as selector counts from
// 0.
constexpr Property<Route> routeProperties[] = {
    {"number", [](const Route& route) { return Number(route.position + 1); }},
    {"handle", [](const Route& route) { return Number(route.entry.id); }},
    {"source",
     [](const Route& route) {
         // Shifted by one, so that 1 is "Live" and 0 falls outside the list and reads "Disabled".
         return Choose(static_cast<int>(route.entry.source) - 1, {"Live", "Blind", "Live + Blind"}, "Disabled");
     }},
    {"start", [](const Route& route) { return Number(route.entry.firstOutput); }},
    {"end", [](const Route& route) { return Number(route.entry.lastOutput); }},
    {"protocol",
     [](const Route& route) {
         return Choose(static_cast<int>(route.protocol),
                       {"Unknown", "DMX", "Quillnet", "Shownet", "Artnet", "ANSI E1.31", "KiNet"});
     }},
    {"netslot", [](const Route& route) { return Number(route.entry.deviceStart); }},
    {"notes", [](const Route& route) { return route.entry.notes; }},
};

/// The properties that the arguments name from one on, with tabs between them.
template <class Object, std::size_t count>
QString ReadAll(const Property<Object> (&properties)[count], const Object* object, lua_State* state, int first) {
    // With no property named, the result is an empty text. The same name may be asked for twice
    // and gets a field both times.
    QStringList values;
    for (int index = first; index <= lua_gettop(state); ++index) {
        values += Read(properties, object, TextArgument(state, index).toLower());
    }
    return values.join('\t');
}

// Arguments are the kind, a selector and then the property names. With fewer than three arguments
// just "numitems" has an answer, the number of routes; other selectors get an empty text.
int GetRoutingProperty(lua_State* state) {
    std::vector<Route> routes;
    for (int position = 0; outputDevices != nullptr; ++position) {
        const auto [device, route] = outputDevices->GetRouteAt(position);
        // The first position without a device marks the end, so the loop needs no count
        // beforehand. Without output devices it doesn't start, and "numitems" gives 0.
        if (device == nullptr) break;
        routes.push_back({position, *route, device->type});
    }
    const QString selector = TextArgument(state, 2);
    if (lua_gettop(state) < 3) {
        return ReturnText(state, selector.toLower() == "numitems" ? QString::number(routes.size()) : QString());
    }
    // The value -1 means that the selector chose nothing, and anything lower means all routes;
    // that is why "*" becomes -2.
    constexpr int none = -1;  // and all below
    int chosen = selector == "*" ? none - 1 : none;
    // A plain number is the position itself, and a negative one below -1 therefore chooses all
    // routes. Text that reads as a number counts as one.
    if (lua_isnumber(state, 2)) chosen = NumberArgument(state, 2);
    // Counts from 1: "#3" becomes 2, the same route as the plain number 2. "#0" ends up at -1 and
    // chooses none.
    if (selector.startsWith('#')) chosen = std::max(LeadingInteger(selector.mid(1)), 0) - 1;
    // Gives the script no value at all, unlike a position past the last route, which gives an
    // empty text.
    if (chosen == none) return 0;
    QStringList rows;
    for (const Route& route : routes) {
        if (chosen < none || chosen == route.position) rows += ReadAll(routeProperties, &route, state, 3);
    }
    // Rows are joined by the same tab as the fields within them, so a script has to count: two
    // routes with three properties give six fields in a row.
    return ReturnText(state, rows.join('\t'));
}
}  // namespace

// An empty optional tells the caller that the first argument is none of these four kinds, which is
// different from a known kind with an empty answer.
std::optional<int> GetConsoleProperty(lua_State* state) {
    const QString kind = TextArgument(state, 1).toLower();
    // The settings are held back while there are no output devices, because "numoutputs" uses
    // those without a check. Routing doesn't need the settings and makes its own test.
    const ShowSettings* const show = outputDevices == nullptr ? nullptr : showSettings;
    if (kind == "system") return ReturnText(state, ReadAll(systemProperties, show, state, 2));
    if (kind == "setup") return ReturnText(state, ReadAll(setupProperties, show, state, 2));
    if (kind == "show") return ReturnText(state, ReadAll(showProperties, show, state, 2));
    if (kind == "routing") return GetRoutingProperty(state);
    return {};
}
