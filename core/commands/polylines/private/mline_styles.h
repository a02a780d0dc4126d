#pragma once

#include <memory>
#include <vector>

class ZrDbMlineStyle;
class ZrString;

// The last record of that name in a file. False: there is none.
bool readMlStyleNamed(const ZrString& path, const ZrString& name, ZrDbMlineStyle& style);
std::vector<std::unique_ptr<ZrDbMlineStyle>> readMlStyles(const ZrString& path); // none: no file
