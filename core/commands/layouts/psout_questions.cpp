/*
 * Asks on the command line for what a PSOUT configuration holds, one question after the other. The
 * questions write their answers into a copy, which replaces the caller's configuration only after
 * the last one, so giving up halfway changes nothing. The unit has to be settled before scale and
 * paper, because both are shown and read in it. The configuration itself keeps paper lengths in
 * inches, and the conversion is done where an answer is stored.
 */
#include <algorithm>
#include <string>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_numbers.h"
#include "database/classic_print.h"
#include "database/symbol_search.h"
#include "documents/DocumentActivity.h"
#include "layouts/CPSConfig.h"
#include "layouts/message_names.h"
#include "layouts/plot_scale.h"
#include "layouts/plot_services.h"
#include "layouts/psout.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "runtime/units.h"

namespace
{

struct Paper {
    const wchar_t* name;
    double inches[2], millimetres[2];
};
// Each ZR_PAPER line of the included list becomes one entry. Inches and millimetres are given
// separately and aren't converted into each other.
constexpr Paper papers[] = {
#define ZR_PAPER(name, width, height, widthInMm, heightInMm) {name, {width, height}, {widthInMm, heightInMm}},
#include "layouts/psout_papers.inc"
#undef ZR_PAPER
};

ZrString unitOf(const CPSConfig& how)
{
    return rcCoreMsg(how.isMetric ? Message::PaperInMillimetres : Message::PaperInInches);
}

bool askView(CPSConfig& how)
{
    ZrString name;
    ZrDbObjectId view;
    if (askNameInLine(Message::AskPlottedView, name, {.byDefault = how.viewName.c_str()}).isCancelled())
        return false;
    // An unknown name is told and asked for again by recursion; only cancelling gives false.
    if (SymUtil::getSymbolId(SymUtil::kView, name, view, curDwg) != Zorv::eOk) {
        say(Message::NoSuchViewToPlot, name.c_str());
        return askView(how);
    }
    how.viewName = name.c_str();
    return true;
}

bool askWindow(CPSConfig& how)
{
    DisplayRect window;
    if (!ZorvPlotInternalServices::instance()->getWindow(false, window).isGiven())
        return false;
    // Low corner first, then the high one: setUp in psout.cpp reads the four numbers in this
    // order.
    const double corners[] = {window.xMin, window.yMin, window.xMax, window.yMax};
    std::ranges::copy(corners, how.window);
    return !how.isNullPlotWindow();
}

bool askArea(CPSConfig& how)
{
    // The place of a word is its number in WhatToPlot::Type, and this is used both ways: how.type
    // picks the default, and the place of the answer is cast back. Changing the order here alone
    // would plot another area.
    constexpr const wchar_t* areas[] = {L"Display", L"Extents", L"Limits", L"View", L"Window"};
    const Answer answer = askWord(Message::AskPostScriptArea, {.byDefault = areas[how.type]});
    if (!answer.isOption())
        return false;
    how.type = static_cast<WhatToPlot::Type>(answer.placeIn(areas));
    return how.type == WhatToPlot::View ? askView(how) : how.type != WhatToPlot::Window || askWindow(how);
}

bool askPreview(CPSConfig& how)
{
    constexpr const wchar_t* previews[] = {L"None", L"EPSI", L"TIFF"};
    constexpr const wchar_t* sizes[] = {L"128", L"256", L"512"};
    const Answer answer = askWord(Message::AskPostScriptPreview, {.byDefault = L"None"});
    if (!answer.isOption())
        return false;
    how.preview = answer.is(L"None") ? CPSConfig::kNoPreview
                                     : static_cast<CPSConfig::Preview>(answer.placeIn(previews));
    if (how.preview == CPSConfig::kNoPreview)
        return true;
    const Answer size = askWord(Message::AskPreviewSize, {.byDefault = L"128"});
    // Stored as 1 to 3: "128" is at place 0 and becomes 1, "512" becomes 3. max keeps the result
    // at 1 or more even if the answer has no place in the list.
    how.previewSize = std::max(size.placeIn(sizes), 0) + 1;
    return size.isOption();
}

bool askUnits(CPSConfig& how)
{
    // An answer without a word keeps the unit as it is; only cancelling gives false.
    const Answer answer = askWord({Message::AskPostScriptUnits, unitOf(how)});
    if (answer.isOption())
        how.isMetric = answer.is(L"Millimeters");
    return !answer.isCancelled();
}

bool readLength(const std::wstring& text, double& length)
{
    return scanrval(text.c_str(), &length, false) && length > 0;
}

bool askScale(CPSConfig& how)
{
    const ZrString fit = rcCoreMsg(Message::FitWord),
                   current =
                       how.hasScale ? how.display_plot_scale() + L"=" + how.display_drawing_scale() : fit;
    for (;;) {
        ZrString answer;
        if (askText(Message::AskPostScriptScale, answer, {.byDefault = current}).isCancelled())
            return false;
        // Taking the default leaves the stored numbers alone, so they aren't read back from their
        // displayed text.
        if (answer == current)
            return true;
        if (answer.equalsNoCase(fit) || answer.equalsNoCase(L"F") || answer.equalsNoCase(L"_Fit")) {
            how.hasScale = false;
            return true;
        }
        if (const auto scale = readPlotScale(answer, how.isMetric)) {
            // In millimetres, a scale of 25.4 to 100 is stored as 1 and 100.
            how.scalePaper = how.isMetric ? scale->paper / zr::inch : scale->paper;
            how.scaleDrawing = scale->drawing;
            how.hasScale = true;
            return true;
        }
        say(Message::PlotScaleHelp);
    }
}

void listPapers(const CPSConfig& how)
{
    say(Message::PostScriptPapers, unitOf(how).c_str());
    for (const Paper& paper : papers) {
        const double* const size = how.isMetric ? paper.millimetres : paper.inches;
        aprintf(L"%-6s %9.2f  %9.2f\n", paper.name, size[0], size[1]);
    }
}

bool readPaper(const std::wstring& text, CPSConfig& how)
{
    const double unit = how.isMetric ? zr::inch : 1;
    // Width and height in the chosen unit: "210,297" in millimetres is stored as about 8.27 by
    // 11.69. The longer side is checked against maximumBounds[0], and a refusal leaves the
    // configuration unchanged.
    if (const auto comma = text.find(L','); comma != text.npos) {
        double width = 0, height = 0;
        if (!readLength(text.substr(0, comma), width) || !readLength(text.substr(comma + 1), height) ||
            std::max(width, height) > how.maximumBounds[0] * unit)
            return false;
        how.printableBounds[0] = width / unit;
        how.printableBounds[1] = height / unit;
        how.paperName = rcCoreMsg(Message::OwnPaperName);
        return true;
    }
    const ZrString name = text.c_str();
    const auto* const paper =
        std::ranges::find_if(papers, [&](const Paper& each) { return name.equalsNoCase(each.name); });
    if (paper == std::end(papers))
        return false;
    for (int axis = 0; axis < 2; ++axis)
        how.printableBounds[axis] = how.isMetric ? paper->millimetres[axis] / zr::inch : paper->inches[axis];
    how.paperName = paper->name;
    return true;
}

bool askPaper(CPSConfig& how)
{
    listPapers(how);
    for (;;) {
        ZrString answer;
        if (askNameInLine(Message::AskPostScriptPaper, answer, {.byDefault = how.paperName}).isCancelled())
            return false;
        // Keeping the name keeps the size too, also where it was typed as two lengths.
        if (answer == how.paperName ||
            readPaper(answer.starts_with(L"_") ? answer.c_str() + 1 : answer.c_str(), how))
            return true;
        say(Message::PostScriptPaperRefused, how.maximumBounds[0] * (how.isMetric ? zr::inch : 1),
            unitOf(how).c_str());
    }
}

} // namespace

bool askHowToWrite(CPSConfig& how)
{
    CPSConfig wanted = how;
    if (!askArea(wanted) || !askPreview(wanted) || !askUnits(wanted) || !askScale(wanted) ||
        !askPaper(wanted))
        return false;
    wanted.updatecfg();
    how = wanted;
    return true;
}
