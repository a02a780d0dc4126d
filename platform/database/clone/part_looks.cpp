/*
 * Tells whether two entities look alike apart from their shapes, and changes neither. haveSameLook
 * compares the general properties first, then the picture behind two images or the clip outline of
 * two block references. Names are compared without the prefix of an external reference, files by
 * identity and then by content, which makes entities of different drawings comparable.
 */
#include "database/clone/part_looks.h"

#include <algorithm>
#include <filesystem>

#include "database/exchange_files.h"
#include "database/open_objects.h"
#include "database/seen_limits.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImageDefinition.h"
#include "pal/FileSystem.h"
#include "runtime/encoded_text.h"
#include "runtime/file_names.h"
#include "runtime/utf8.h"

namespace
{

// It has 255 colors and short names, and neither widths nor transparency.
bool isOfRelease12(const ZrDbEntity& entity)
{
    return entity.database() && entity.database()->originalFileVersion() == zrdbRelease12;
}

bool haveSameProperties(const ZrDbEntity& one, const ZrDbEntity& other)
{
    const ZrCmEntityColor color = one.color().entityColor(), otherColor = other.color().entityColor();
    // One side of that release is enough to leave out layer, linetype, weight and transparency.
    // Colors that differ still pass if just one of them is by RGB; two different RGB colors don't.
    if (isOfRelease12(one) || isOfRelease12(other))
        return color == otherColor || color.isByRGB() != otherColor.isByRGB();
    return color == otherColor && zr::isSameName(one.layer(), other.layer()) &&
           zr::isSameName(one.linetype(), other.linetype()) && one.lineWeight() == other.lineWeight() &&
           one.transparency().alpha() == other.transparency().alpha();
}

// Where one of them is missing its name has to tell.
bool showSamePicture(const ZrDbImage& one, const ZrDbImage& other)
{
    const ZrDbObjectPointer<ZrDbImageDefinition> a(one.definitionId()), b(other.definitionId());
    if (!a || !b)
        return !a && !b;
    const ZrString file = a->getActiveFileName(), otherFile = b->getActiveFileName();
    // Backslashes go first, so that withoutFolder finds the folders of either notation:
    // "..\pics\Logo.png" and "/tmp/logo.png" both come down to the file name, and case doesn't
    // count.
    const auto nameAlone = [](ZrString path) {
        path.replaceAll(L"\\", L"/");
        return zr::withoutFolder(path);
    };
    return a->getItemName() == b->getItemName() &&
           (file.empty() || otherFile.empty()
                ? zr::isSameName(nameAlone(a->getSourceFileName()), nameAlone(b->getSourceFileName()))
                : zr::holdTheSame(file, otherFile));
}

bool areCutAlike(const ZrDbBlockReference& one, const ZrDbBlockReference& other)
{
    const auto a = SeenLimit::of(one, {}), b = SeenLimit::of(other, {});
    if (!a || !b)
        return !a && !b;
    // Corners are taken back into the block's coordinates, so that place, turn and scale of the
    // two references don't matter.
    const auto inBlock = [](const SeenLimit& limit, const ZrGePoint2d& corner) {
        return limit.toOutline.inverse() * ZrGePoint3d(corner.x, corner.y, 0);
    };
    // The tolerance grows with the distance from the block's origin: 1e-6 near it, about 0.001 for
    // a corner 1000 away.
    const double allowed = 1e-6 * (1 + inBlock(*a, a->outline.front()).asVector().length());
    return a->hidesInside == b->hidesInside && a->front == b->front && a->back == b->back &&
           std::ranges::equal(a->outline, b->outline, [&](const ZrGePoint2d& p, const ZrGePoint2d& q) {
               return inBlock(*a, p).distanceTo(inBlock(*b, q)) <= allowed;
           });
}

} // namespace

bool zr::isSameName(const ZrString& one, const ZrString& other)
{
    // Without a bar the start wraps round to 0 and the whole name stays. Only the first bar cuts:
    // "a|b|C" gives "b|C".
    const auto own = [](const ZrString& name) { return composed(name.substr(name.find(L'|') + 1)); };
    return own(one).equalsNoCase(own(other));
}

bool zr::holdTheSame(const ZrString& file, const ZrString& other)
{
    if (Quenlark::Zorvexa::PAL::FileSystem::equivalent(file, other))
        return true;
    std::error_code error;
    std::string bytes, otherBytes;
    // Different sizes settle it before anything is read. A failing file_size returns the same
    // largest number for both instead of throwing, so then the answer rests on readFile.
    return std::filesystem::file_size(toUtf8(file), error) ==
               std::filesystem::file_size(toUtf8(other), error) &&
           readFile(file, bytes) && readFile(other, otherBytes) && bytes == otherBytes;
}

bool zr::haveSameLook(const ZrDbEntity& one, const ZrDbEntity& other)
{
    const auto *const picture = ZrDbImage::cast(&one), *const otherPicture = ZrDbImage::cast(&other);
    const auto *const reference = ZrDbBlockReference::cast(&one), *const otherReference =
                                                                      ZrDbBlockReference::cast(&other);
    // If only one is an image or a reference, that test is skipped: the caller has to compare the
    // kinds.
    return haveSameProperties(one, other) &&
           (!picture || !otherPicture || showSamePicture(*picture, *otherPicture)) &&
           (!reference || !otherReference || areCutAlike(*reference, *otherReference));
}
