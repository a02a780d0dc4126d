// Applications that watch or steer a selection.
#pragma once

#include "base/codes.h"
#include "selection/selection_codes.h"
#include "selection/SSet.h"

// What filters are told about the selection.
namespace SelectionFilterFlag
{
inline constexpr int Duplicates = 0x2;
inline constexpr int Nested = 0x4;
inline constexpr int Single = 0x10;
inline constexpr int PickedFirst = 0x20;
inline constexpr int Previous = 0x40;
inline constexpr int Parts = 0x80;
inline constexpr int Undo = 0x100;
} // namespace SelectionFilterFlag

class SelectionFilters
{
public:
    explicit SelectionFilters(int flags); // SelectionFlag

    bool areAny() const; // that want to hear of objects

    // `more`: of this answer, SelectionFilterFlag
    void beforeAdding(const SSet& selected, SSet& found, int more = 0) const;
    void beforeRemoving(const SSet& selected, SSet& found, int more = 0) const;
    // Nothing was found; they may give something.
    void failed(bool adds, LNSEL_TYP how, const std::vector<ZrGePoint3d>& points, const SSet& selected,
                SSet& found) const;
    void hearKeyword(const ZrString& keyword) const; // of the command
    void atEnd(Zorv::PromptStatus status, SSet& selected) const;

private:
    const int m_flags;
};

int ssGetModeFromSelType(int how); // LNSEL_TYP as filters know it
