#pragma once

#include <QString>
#include <optional>
#include <vector>

/// A picture that explains a control of the screen.
struct Hint {
    int controlId;
    int controlMode;  ///< -1: whatever mode the control is in
    int order;
    QString imagePath;
};

/// The hints of one screen in "Hints.json", in the file's order, with the pictures of this edition and of the help
/// language. The user's own file goes before the program's. Nothing when there is no file or it is no JSON; a hint
/// that lacks a key or a picture for this edition is left out.
std::optional<std::vector<Hint>> readHintsFile(int rootId);
