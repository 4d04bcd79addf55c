#pragma once

class RowTableClass;
class StoredMacroClass;

/// Makes the steps of a macro from another show name the imported objects. Each key table leads from a handle of that
/// show to the one that the object has here; what they don't hold stays as it is.
void RemapImportedHandles(StoredMacroClass& macro, const RowTableClass& items, const RowTableClass& cueLists,
                          const RowTableClass& lookPages);
