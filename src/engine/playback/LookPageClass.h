#pragma once

#include "playback/LookClass.h"
#include "playback/RunItemListClass.h"

/// What a look page holds beyond other lists; the defaults are those of a new page.
struct LookPageData {
    bool systemPage = false;    ///< made by the console, not by the operator
    bool alwaysListed = false;  ///< also where system pages are not. Not kept in files.
    Handle parentPage;          ///< the page that this one copies for a room
    std::int32_t roomIndex = 0;
};

/// A look page: looks that stand on the buttons and faders together. Its filter tells the kinds of values that it is
/// for, one bit each: 1 groups, 2 position, 4 colour, 8 gobo, 16 lens, 32 special; all bits for memories.
class LookPageClass : public RunItemListOf<LookClass>, public LookPageData {
  public:
    LookPageClass() : RunItemListOf("!LKP", 1) {}
    void OnAllocate() override;
    QString Read(ShowFileStream& stream, int version, ShowObjectList* list) override;
    QString Write(ShowFileStream& stream) override;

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
    /// Makes the pages of the makers' gels where they are missing.
    void CreateGelPages();
};
inline std::unique_ptr<MapLookPageClass> lookPagePool;

// The pages that every show has: the channels, the scenes A to D, and a page for each maker of gels.
inline constexpr Handle channelLookPage(0x09000001);
inline constexpr Handle firstSceneLookPage(0x09000002);
inline constexpr Handle lastSceneLookPage(0x09000005);
bool IsSystemLookPage(Handle page);

/// The page that the operator works with, or null.
LookPageClass* GetCurrentLookPage();
