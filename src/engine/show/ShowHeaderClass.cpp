/*
 * Reads and writes the first record of a show file, the settings and the counters of the pools.
 * The same two transfer methods serve both directions, so the order of their stream calls is the
 * file format and can't be changed on one side alone. The file version ends the first half; Read
 * checks it there, before it goes on to the second half. Only after both halves are read does
 * ReplaceOldValues mend what older files hold.
 */
#include "show/ShowHeaderClass.h"

#include <algorithm>

#include "core/ColorModel.h"
#include "core/EngineState.h"
#include "records/ShowFileStream.h"

namespace {
constexpr std::uint8_t variablesFollow = 0xAB;

/// Values that older programs left at 0, and what they stand for.
void ReplaceZero(std::int32_t& value, std::int32_t replacement) {
    if (value == 0) value = replacement;
}

QString VersionText(const std::array<std::int16_t, 3>& version) {
    return QString("%1.%2.%3").arg(version[0]).arg(version[1]).arg(version[2]);
}
}  // namespace

// The fields are filled as they are read, so after an error text the header is partly overwritten
// and not fit for use.
QString ShowHeaderClass::Read(ShowFileStream& stream, int, ShowObjectList*) {
    const QString failure = "Error reading show header";
    if (!TransferUpToVersion(stream)) return failure;
    const QString refusal = CheckFileVersion();
    if (!refusal.isEmpty()) return refusal;
    if (!TransferRest(stream)) return failure;
    ReplaceOldValues();
    return {};
}

QString ShowHeaderClass::Write(ShowFileStream& stream) {
    return TransferUpToVersion(stream) && TransferRest(stream) ? "" : "Error writing show header";
}

bool ShowHeaderClass::TransferUpToVersion(ShowFileStream& stream) {
    // The casts give the list one pointer type, as the two pools with an order have a type of
    // their own.
    for (Pool* pool : {static_cast<Pool*>(&cueLists), &cues, static_cast<Pool*>(&lookPages), &looks}) {
        stream(pool->count, pool->nextHandle);
    }
    // Read to keep the position in the stream, then dropped; written as an empty list.
    std::vector<Handle> thirdOrder;  // of a kind of list that is gone
    std::int32_t priorityMark = 0;
    stream(Zeros{16}, cueLists.order, lookPages.order, thirdOrder);
    stream(priorityMark, settings.priorities, Zeros{32});
    // Written as 0. With any other mark the priorities are still read, to stay in step with the
    // stream, but the defaults take their place.
    if (priorityMark != 0) settings.priorities = ShowSettings().priorities;

    stream(settings.defaultLoopAction, settings.defaultAssertTimeMs, settings.defaultReleaseTimeMs,
           settings.defaultGoTimeMs, settings.defaultBackTimeMs, settings.defaultItemTimeMs,
           settings.checkpointIntervalSeconds, settings.upDownStepPercent, settings.recordReassert,
           settings.recordReleaseFixtures, settings.cueLoadTracking, settings.newListsSuppressMib,
           settings.newCueMibWaitMs, settings.newCueMibFadeMs, settings.defaultColourModel, settings.remDimPercent,
           settings.arcPlaneDistance);
    for (std::vector<ButtonWingPage>& pages : settings.paletteLists) {
        // The count has 16 bits, so a list may hold at most 65535 pages. When reading, the stream
        // replaces this value, and the pages must be made before they can be filled.
        auto count = static_cast<std::uint16_t>(pages.size());
        stream(count);
        if (stream.IsReading()) pages.assign(count, {});
        for (ButtonWingPage& page : pages) stream(page.action, page.lookOffset, page.lookPage, Zeros{32});
    }
    stream(settings.currentLookPage, Zeros{4}, settings.backupFolder, settings.backupCount, settings.mirrorFolder,
           settings.backupMode, settings.mirrorEnabled, settings.defaultListBackground, settings.defaultListTextColour);
    return stream(fileVersion);
}

bool ShowHeaderClass::TransferRest(ShowFileStream& stream) {
    stream(settings.defaultCueRecordType, settings.defaultLookRecordType, settings.checkpointCopyCount);
    // The memory stands before its page in the file, the reverse of the pair.
    for (auto& [page, memory] : settings.contactMemories) stream(memory, page);
    stream(Zeros{100}, settings.showTexts, settings.lastSaveTime, settings.longitude, settings.latitude,
           settings.locationName, Zeros{76}, settings.modeWordA, settings.modeWordB);
    for (GrandMaster& master : settings.grandMasters) {
        stream(Zeros{1}, master.kind, master.spareWords[0], master.blackoutMode, master.spareWords[1], Zeros{64});
    }

    // Written from the running engine; when reading, the file's numbers land in this local array
    // and are dropped. They stand between the second and third macro, which is why the macros
    // aren't transferred in one loop.
    std::array<std::int32_t, 3> engine = {engineVersion.major, engineVersion.minor, engineVersion.build};
    auto& macros = settings.triggerMacros;
    macros[0].Transfer(stream);
    macros[1].Transfer(stream);
    stream(engine);
    macros[2].Transfer(stream);
    macros[3].Transfer(stream);
    // For cues and for looks, as older programs read them; the setting is the console's.
    bool recordsWithoutLooks = !settings.console.recordIncludesSubs;
    // One value is written twice. When reading, both land in the local variable, and the console's
    // setting stays untouched.
    stream(recordsWithoutLooks, recordsWithoutLooks, effects.count, effects.nextHandle);
    macros[4].Transfer(stream);

    std::uint8_t mark = variablesFollow;
    stream(timeEventPages.count, timeEventPages.nextHandle, timeEventPages.order, timeEvents.count,
           timeEvents.nextHandle, settings.triggerHoldOffSeconds, Zeros{1}, mark);
    // Writing always leaves the mark as it is, so the variables follow. A file with another byte
    // here ends early: the variable counters keep their initial values, and this is no error
    // unless the stream itself failed.
    if (mark != variablesFollow) return !stream.Failed();
    return stream(variablePages.count, variablePages.nextHandle, variablePages.order, variables.count,
                  variables.nextHandle, Zeros{109});
}

/// Files of a newer format than this program's are refused, and those of a line that never was this program's; the
/// latter had the extension ".kxi", under which they still open.
QString ShowHeaderClass::CheckFileVersion() const {
    constexpr int line = 1000;  // the minor number holds the program's line above it
    const auto [major, minor, build] = fileVersion;
    // A file without a positive major number is accepted unchecked.
    if (major <= 0) return {};
    // Formats are compared without the line. If this program had minor 2005 and the file the same
    // major number, 2007 would be refused here as newer, while 3004 would pass and be judged by
    // its line below.
    if (major > ownFileVersion[0] || minor % line > ownFileVersion[1] % line) {
        return "Software Show File Version " + VersionText(ownFileVersion) + " less than version " +
               VersionText(fileVersion) + " from file";
    }
    const bool isKnown =
        minor / line == ownFileVersion[1] / line || (path_.size() > 4 && path_.endsWith(".kxi", Qt::CaseInsensitive));
    return isKnown ? "" : "File format is not recognized by Corvane Software";
}

void ShowHeaderClass::ReplaceOldValues() {
    constexpr std::size_t usedPriorities = 9;
    constexpr std::size_t inputLevels = 5;
    const ShowSettings defaults;
    const auto firstUnused = settings.priorities.begin() + usedPriorities;
    // One zero among the first nine priorities resets the whole array. Zeros behind them are
    // normal and don't count.
    if (std::find(settings.priorities.begin(), firstUnused, 0) != firstUnused) {
        settings.priorities = defaults.priorities;
    }
    // In the product these two don't follow the file: one priority is fixed at its default, and
    // the release of fixtures is off.
    if (productMode) {
        settings.priorities[inputLevels] = defaults.priorities[inputLevels];
        settings.recordReleaseFixtures = false;
    }
    ReplaceZero(settings.defaultColourModel, static_cast<std::int32_t>(ColorModel::Cmy));
    ReplaceZero(settings.remDimPercent, 100);
    ReplaceZero(settings.arcPlaneDistance, 20000);
    // As with the others replaced here, 0 can't survive a save: a backup count of 0 comes back as
    // 1.
    ReplaceZero(settings.backupCount, 1);
    // Whatever the file says, mirroring is on after reading.
    settings.mirrorEnabled = true;
    // Only both at 0 count as never set; a background of 0 with another text colour is kept.
    if (settings.defaultListBackground == 0 && settings.defaultListTextColour == 0)
        settings.defaultListTextColour = defaults.defaultListTextColour;
    ReplaceZero(settings.defaultCueRecordType, defaults.defaultCueRecordType);
    ReplaceZero(settings.defaultLookRecordType, defaults.defaultLookRecordType);
    // All three must be missing, for 0 and 0 with a name is a chosen place.
    if (settings.longitude == 0 && settings.latitude == 0 && settings.locationName.isEmpty()) {
        settings.SetDefaultLocation();
    }
    const auto replaceGoneModes = [](std::int32_t& mode, std::initializer_list<std::int32_t> gone) {
        if (std::ranges::find(gone, mode) != gone.end()) mode = 0;
    };
    // The two words lost different modes: 4 stays valid in the first and becomes 0 in the second,
    // while 13 and 14 become 0 in both.
    replaceGoneModes(settings.modeWordA, {1, 13, 14, 15});
    replaceGoneModes(settings.modeWordB, {4, 13, 14, 16});
}
