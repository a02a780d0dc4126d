// Other drawings, from which commands take layouts or page setups by name.
#pragma once

#include <memory>
#include <vector>

#include "runtime/ZrString.h"

class ZrDbDatabase;

// The file is asked for, starting in that folder, and looked for among templates and support files, too.
// Null: there is none, or it can't be read, which the user is told.
std::unique_ptr<ZrDbDatabase> askDrawing(unsigned title, const wchar_t* folder, ZrString& path);
std::unique_ptr<ZrDbDatabase> readNamedDrawing(ZrString& path);

// Those that the user's pattern fits; "?" lists what there is. Empty: none are wanted.
std::vector<ZrString> askNames(const std::vector<ZrString>& offered, const ZrString& path, unsigned question,
                               unsigned heading);
