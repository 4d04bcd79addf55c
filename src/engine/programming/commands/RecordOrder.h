#pragma once

#include "playback/recording/Recording.h"
#include "programming/commands/ParsedLine.h"

/// What a line that begins with Record, Update or Mark asks for, as far as it is the same for cues and looks. Made anew
/// after every key.
struct RecordOrder : ParsedLine {
    explicit RecordOrder(CmdLineClass& line);

    const char* GetVerb() const { return isUpdate ? "Update" : isMark ? "Mark" : "Record"; }
    /// "Delta", "Live": what is recorded.
    QString GetModeText() const;
    /// The same as the line shows it, with what becomes of the looks on stage.
    QString GetShownMode() const;
    /// " QONLY" or " TRACKING" where the line says the opposite of the show; else empty.
    QString GetTrackingWord() const;
    /// The recording as far as the line says; the numbers, the families and what becomes of the items' old values are
    /// left to the caller.
    RecordRequest GetRequest(const RunItemListClass& list) const;

    /// Decides what is recorded into a list or page that is meant for these families, and shows it on the line and
    /// beside it.
    void ChooseMode(std::uint8_t familiesOfList, const char* items);
    void AppendToCommand(const QString& text) const;
    /// Tells beside the line whether the items are merged into or replaced.
    void TellOfMerging() const;
    /// Of the item that is edited blind, only some families were recorded. The edit stays as it is, for what else was
    /// changed is still to be stored.
    bool IsPartOfEdit(const RunItemClass& recorded) const {
        return isBlind && !isSelective && families && recorded.handle == session.state.blindItem;
    }
    /// The operator goes on looking at the item as it is now. What he has set behind the pin stays there.
    void ReloadBlind(RunItemWithAttributesClass& recorded, std::uint8_t recordedFamilies, bool isPart) const;
    /// The end of every recording.
    void Finish(bool keepsSelection) const;

    bool isUpdate;
    bool isMark;
    bool isBlind;  ///< an item is edited; behind the pin the operator sets up a whole look, as he does on stage
    bool isForLooks;
    RecordMode mode = RecordMode::Delta;
    bool isModeTyped = false;
    bool withoutLooks;
    bool areLooksTyped = false;  ///< the line says whether the looks on stage count
    std::optional<bool> merges;  ///< nothing while the operator hasn't said
    Handle picked;               ///< the cue or look that is meant without a number
};

void RecordCues(RecordOrder& order);
void RecordLooks(RecordOrder& order);
