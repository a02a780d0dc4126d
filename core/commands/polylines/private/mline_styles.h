// Files of multiline styles. A record holds one; the last one of a name counts.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "database/classic_files.h"

class ZrDbMlineStyle;

inline constexpr wchar_t mlineStylesFile[] = L"zorv.mln"; // the usual one

struct CloseMlStyleFile {
    void operator()(AFILE* file) const { file->close(); }
};
using MlStyleFile = std::unique_ptr<AFILE, CloseMlStyleFile>;
MlStyleFile openMlStyles(const wchar_t* name); // wherever the program looks for files. Null: it isn't there
// Each that can be read, with its place.
void forEachMlStyle(
    AFILE& file, const std::function<void(std::unique_ptr<ZrDbMlineStyle> style, long long position)>& visit);

std::vector<std::unique_ptr<ZrDbMlineStyle>> readMlStyles(const ZrString& path); // none: no file
// False: there is none of that name.
bool readMlStyleNamed(const ZrString& path, const ZrString& name, ZrDbMlineStyle& style);
