// The scales that drawings begin with.
#include <cwchar>
#include <iterator>

#include "database/annotation_scales.h"
#include "pal/Settings.h"

namespace
{

// One scale as a pair: so many units on paper stand for so many in the drawing, as 1 and 50 for
// 1:50.
struct DefaultScale {
    ScaleListType type;
    const wchar_t* name;
    double paperUnits, drawingUnits;
};

// The rows of the included list are turned into initialisers by the macro, so the table is built
// at compile time.
constexpr DefaultScale programsOwn[] = {
#define ZR_SCALE(type, name, paperUnits, drawingUnits) {ScaleListType::type, name, paperUnits, drawingUnits},
#include "database/annotative/default_scales.inc"
#undef ZR_SCALE
};

bool isFor(ScaleListType type, int measurement)
{
    // Any measurement but 0 is metric.
    return type == ScaleListType::All ||
           type == (measurement ? ScaleListType::Metric : ScaleListType::Imperial);
}

// The name is a new array, with its closing zero, that belongs to the entry. It is freed by
// zrdbFreeScaleList.
ZrScaleEntry entry(const ZrString& name, double paperUnits, double drawingUnits)
{
    auto* const copy = new wchar_t[name.size() + 1];
    std::wmemcpy(copy, name.c_str(), name.size() + 1);
    return {copy, paperUnits, drawingUnits};
}

// Copies the pointers to the names and not the names, so these pass to the array; the vector must
// not free them. No entries give an array of length 0, which is still to be freed.
ZrScaleEntry* toArray(const std::vector<ZrScaleEntry>& entries, int& count)
{
    count = static_cast<int>(entries.size());
    auto* const list = new ZrScaleEntry[entries.size()];
    std::copy(entries.begin(), entries.end(), list);
    return list;
}

std::vector<ZrScaleEntry> usersOwn(int measurement)
{
    std::vector<ZrScaleEntry> entries;
    const auto stored = Quenlark::Zorvexa::PAL::Settings::read().roaming(L"Scale List");
    for (int i = 0; stored.good(); ++i) {
        // The number is padded to two places with a space: " 0.ScaleName", then "12.ScaleName".
        // The first number with an empty name ends the list.
        const ZrString prefix = ZrString::format(L"%2d", i);
        const ZrString name = stored.getString(prefix + L".ScaleName", L"");
        if (name.empty())
            break;
        const auto number = [&](const wchar_t* value) {
            return std::wcstod(stored.getString(prefix + value, L""), nullptr);
        };
        const double paper = number(L".ScalePaperUnits"), drawing = number(L".ScaleDrawingUnits");
        // An entry without two positive units, or for the other system of measurement, is skipped,
        // and reading goes on with the next number.
        if (paper > 0 && drawing > 0 &&
            isFor(static_cast<ScaleListType>(static_cast<int>(number(L".ScaleType"))), measurement))
            entries.push_back(entry(name, paper, drawing));
    }
    return entries;
}

} // namespace

// The caller owns the list and gives it back to zrdbFreeScaleList with the same count, which is
// needed to free the names.
ZrScaleEntry* zrdbNewScaleList(const std::vector<ZrDbAnnotationScale>& scales, int& count)
{
    std::vector<ZrScaleEntry> entries;
    for (const ZrDbAnnotationScale& scale : scales) {
        ZrString name;
        double paper = 1, drawing = 1;
        scale.getName(name);
        scale.getPaperUnits(paper);
        scale.getDrawingUnits(drawing);
        entries.push_back(entry(name, paper, drawing));
    }
    return toArray(entries, count);
}

void zrdbFreeScaleList(ZrScaleEntry* list, int count)
{
    for (int i = 0; list && i < count; ++i)
        delete[] list[i].name;
    delete[] list;
}

bool zrdbGetDefaultScaleList(ZrScaleEntry*& list, int& count, int& unitIndex, int measurement,
                             bool isProgramsOwn, const ZrDbDatabase*)
{
    std::vector<ZrScaleEntry> entries;
    if (!isProgramsOwn)
        entries = usersOwn(measurement);
    // The program's own scales also step in when the user has none for this measurement.
    if (entries.empty())
        for (const DefaultScale& each : programsOwn)
            if (isFor(each.type, measurement))
                entries.push_back(entry(each.name, each.paperUnits, each.drawingUnits));
    // The index of the first scale with equal units, such as 1:1, or -1 if there is none.
    unitIndex = -1;
    for (std::size_t i = 0; i < entries.size() && unitIndex < 0; ++i)
        if (entries[i].paperUnits == entries[i].drawingUnits)
            unitIndex = static_cast<int>(i);
    list = toArray(entries, count);
    return true;
}
