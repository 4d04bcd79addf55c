#pragma once

/// What the tools of the Record and Play tabs send to the buttonDown of the shown panel.
namespace StripCode {
enum : int {
    firstMemoryPage = 0x800000,  ///< plus the page
    moreMemoryPages = 0x807FFF,
    firstPlaylist = 0x810000,  ///< plus the playlist
    morePlaylists = 0x817FFD,
    leftPlaylist = 0x817FFE,
    rightPlaylist = 0x817FFF,
    transport = 0x820000,
    options,
    timecode,
    rate,
    chase,
    editInBlind,
    addEvent = 0x82FFFF,
    colorLibrary = 0x830001,
    positionLibrary,
    shapeLibrary,
};
}
