#pragma once

#include <span>

#include "playback/RunItemListClass.h"
#include "playback/looks/LookClass.h"

class FixtureClass;
struct SessionState;

/// What a look page holds beyond other lists; the defaults are those of a new page.
struct LookPageData {
    bool systemPage = false;    ///< made by the console, not by the operator
    bool alwaysListed = false;  ///< also in lists that leave system pages out. Not kept in files.
    Handle parentPage;          ///< the page that this one copies for a room
    std::int32_t roomIndex = 0;
    Handle variablePage;  ///< whose variables follow the levels of the looks. Not kept in files.
};

/// A look page: looks that stand on the buttons and faders together. Its filter tells the kinds of values that it is
/// for, one bit each: 1 groups, 2 position, 4 colour, 8 gobo, 16 lens, 32 special; all bits for memories.
class LookPageClass : public RunItemListOf<LookClass>, public LookPageData {
  public:
    LookPageClass() : RunItemListOf("!LKP", 1) {}
    void OnAllocate() override;
    void OnRelease() override { masterFade = {}; }
    QString Read(ShowFileStream& stream, int version, ShowObjectList* list) override;
    QString Write(ShowFileStream& stream) override;

    /// The copy of a page for a room reaches only the fixtures there.
    bool Reaches(const FixtureClass& fixture) const;

    int GetMasterLevel() const { return masterFade ? masterFade->GetValue() : 100000; }
    void FadeMaster(int level, int fadeMs);
    /// Brings all looks of the page in line with its master.
    void ApplyMaster();
    /// The button of the look of that number; there may be none.
    void BumpLookByNumber(int number, bool isPressed);
    /// Deletes a look, or what it records of some fixtures. Values set by hand over what the look showed are released.
    /// False when there is no such look. The session can undo it.
    bool DeleteLook(const SessionState* session, int position, const RowTableClass* fixtures = nullptr);
    /// Finds the colour that each look shows on its button. Gels keep theirs.
    void UpdateSwatches();
    /// Some looks are up still, and all of those are on their way out.
    bool IsGoingOut() const;
    /// Makes the looks of another page like these. False when they were so already.
    bool CopyLooksInto(LookPageClass& target, bool copiesValues) const;

    OwnFade masterFade;  ///< none: full

  protected:
    PtrMapClass* GetItemPool() const override { return lookPool.get(); }

  private:
    QString Transfer(ShowFileStream& stream, int version);
};

/// The look pages of the open show.
class MapLookPageClass : public MapRelatedListsClass<LookPageClass> {
  public:
    explicit MapLookPageClass(int sizeHint = 10, Handle firstHandle = Handle(0x09000101))
        : MapRelatedListsClass(sizeHint, firstHandle) {}

    /// The pages for one of these kinds of values, those for the fewest kinds first.
    std::vector<Handle> CollectPagesByMask(std::uint8_t mask) const;
    /// The first page that isn't the console's own, or null.
    LookPageClass* FindFirstPage() const;
    /// Makes the pages of the makers' gels where they are missing.
    void CreateGelPages();
    /// The same for all pages, after much has changed at once.
    void ApplyAllMasters();

    /// Deletes a page with its looks; the session can undo it.
    void DeletePage(const SessionState& session, Handle page);
    /// A new page with the looks of another one; null when there is no such page.
    LookPageClass* DuplicatePage(Handle source, const QString& name, bool copiesValues);
    /// Brings the copies that rooms have of some pages in line with those: each room has its own, and its looks reach
    /// only the fixtures there. Copies that are no longer needed are deleted, once their light has faded out. False
    /// when nothing had to change.
    bool SyncRoomPages(int roomCount, std::span<const Handle> pagesOfRooms, bool copiesValues);
    /// The copy of a page for a room, counted from 0, or null.
    LookPageClass* FindRoomPage(Handle page, int room) const;
};
inline std::unique_ptr<MapLookPageClass> lookPagePool;

// The pages that every show has: the channels, the scenes A to D, and a page for each maker of gels.
inline constexpr Handle channelLookPage(0x09000001);
inline constexpr Handle firstSceneLookPage(0x09000002);
inline constexpr Handle lastSceneLookPage(0x09000005);
bool IsSystemLookPage(Handle page);

/// The page that the operator works with, or null.
LookPageClass* GetCurrentLookPage();
