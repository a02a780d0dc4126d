// Pictures in files, as drawings show them: read once, kept while they are shown, and read again when their
// files change. Any thread.
#pragma once

#include "imaging/SharedPicture.h"
#include "runtime/ZrString.h"

#include <memory>

namespace zr
{

struct PictureLook {
    int brightness = 50, contrast = 50; // 0 to 100; 50: as it is
    int fade = 0;                       // 0 to 100: gone
    bool isOpaque = false;              // on white paper, where it is clear

    bool operator==(const PictureLook&) const = default;
};

struct PictureFile {
    ZrString path;
    int page = 1; // of a document

    bool operator==(const PictureFile&) const = default;
};

bool isPagesFile(const wchar_t* path); // by its ending: a document with pages, which are ink without paper

// Null: there is none, or it is damaged or too large. Pictures beyond what the memory is meant to hold come
// with fewer pixels.
std::shared_ptr<const SharedPicture> shownPicture(const PictureFile& file, const PictureLook& look = {});

} // namespace zr
