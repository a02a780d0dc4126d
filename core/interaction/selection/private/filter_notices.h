// Applications that watch or steer a selection.
#pragma once

#include "requests/prompt_status.h"
#include "selected/selection_codes.h"
#include "selection/ZrEdSelectionSetService.h"

class ZrQueryEntity;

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

// Of an answer: how it was pointed at.
namespace SelectionSubMode
{
inline constexpr int Window = 1, Crossing = 2, Click = 10;
} // namespace SelectionSubMode

using SelectionAnswer = ZrEdSelectionSetService::Answer;
SelectionAnswer describeAnswer(int how, const ZrQueryEntity& query, std::vector<ZrGePoint3d> points);
int ssGetModeFromSelType(int how); // LNSEL_TYP as filters know it

class SelectionFilters
{
public:
    explicit SelectionFilters(int flags); // SelectionFlag

    bool areAny() const;                  // that want to hear of objects
    int flags() const { return m_flags; } // SelectionFilterFlag

    void atBegin() const; // of a program's question for what is picked; prompts tell all who watch input
    // They may change what was found.
    ZrEdSelectionSetService::Uncounted beforeAdding(SSet& selected, SSet& found,
                                                    const SelectionAnswer& answer) const;
    void beforeRemoving(SSet& selected, SSet& found, const SelectionAnswer& answer) const;
    // Nothing was found; they may give something.
    void failed(bool adds, SSet& selected, SSet& found, const SelectionAnswer& answer) const;
    void beforeKeyword(const ZrString& keyword) const; // a keyword of the command's own does its work
    void afterKeyword(const ZrString& keyword) const;
    void atEnd(Zorv::PromptStatus status, SSet& selected, const SelectionAnswer& answer = {}) const;
    // One object was picked, or none; inside blocks they hear where it lies. The point is the user's.
    void afterPick(Zorv::PromptStatus status, SSet& found, const ZrGePoint3d& point) const;
    void afterNestedPick(Zorv::PromptStatus status, SSet& found, const ZrGePoint3d& point) const;

private:
    const int m_flags;
};
