// Dialogs in which the user picks one value: a colour, a font, a layer, a pattern.
#pragma once

#include "gi/colour.h"
#include "gi/lineweight.h"
#include "requests/host_dialogs.h"
#include "runtime/ZrArray.h"

namespace ZrCm
{
// Bits to be combined: kAllTabs is 1 + 2 + 4 = 7. A new tab needs the next free bit, 8, and a
// place in kAllTabs.
enum DialogTabs : int { kACITab = 1, kTrueColorTab = 2, kColorBookTab = 4, kAllTabs = 7 };
}

ZR_HOST_DIALOG(ZrApHostDialogColor)
ZR_HOST_DIALOG(ZrApHostDialogTrueColor)
ZR_HOST_DIALOG(ZrApHostDialogLineweight)
ZR_HOST_DIALOG(ZrApHostDialogFontSelect)
ZR_HOST_DIALOG(ZrApHostDialogLayerPicker)
ZR_HOST_DIALOG(ZrApHostDialogPlotStyle)
ZR_HOST_DIALOG(ZrApHostDialogLayerPlotStyle)
ZR_HOST_DIALOG(ZrApHostDialogHatchPattern)
ZR_HOST_DIALOG(ZrApHostDialogHatchPatternStyle)
ZR_HOST_DIALOG(ZrApHostDialogAnnoSelectScale)
ZR_HOST_DIALOG(
    ZrApHostDialogAnnoConfirm) // some objects aren't seen at the scale: accepted, nobody asks again
ZR_HOST_DIALOG(ZrApHostDialogUcsIcon)
ZR_HOST_DIALOG(ZrApHostDialogUcsMan)

// The answer goes straight to the caller's colour.
class ZrApColorDialogParams : public ZrApHostDialogParams
{
public:
    // Binds to the caller's variable, so that must outlive this object, and a constant can't be
    // passed.
    ZrApColorDialogParams(int& color, bool metaAllowed, int curLayerColor)
        : m_color(color), m_metaAllowed(metaAllowed), m_curLayerColor(curLayerColor)
    {
    }
    // Const, yet what it returns can be written to: the reference is fixed, not the number behind
    // it. Code with only a const view of the params can still set the answer.
    int& color() const { return m_color; }
    bool metaAllowed() const { return m_metaAllowed; } // by layer, by block
    int curLayerColor() const { return m_curLayerColor; }

private:
    int& m_color;
    bool m_metaAllowed;
    int m_curLayerColor;
};

// The colour to change is the caller's own, by reference. The layer's colour is held by value, so
// it stays as it was even if the caller passes the same object for both.
class ZrApTrueColorDialogParams : public ZrApHostDialogParams
{
public:
    // A layer's own colour can't be by layer, for that would point back to itself. Should the
    // caller pass such a colour, the foreground colour stands in for it; other colours are taken
    // as they are.
    ZrApTrueColorDialogParams(ZrCmColor& color, bool metaAllowed, const ZrCmColor& curLayerColor,
                              ZrCm::DialogTabs tabs)
        : m_color(color), m_metaAllowed(metaAllowed),
          m_curLayerColor(curLayerColor.isByLayer() ? ZrCmEntityColor(ZrCm::kForeground) : curLayerColor),
          m_tabs(tabs)
    {
    }
    ZrCmColor& color() const { return m_color; }
    bool metaAllowed() const { return m_metaAllowed; }
    ZrCmColor curLayerColor() const { return m_curLayerColor; }
    ZrCm::DialogTabs tabs() const { return m_tabs; }
    // Needs no object and reads the preference anew at each call. The pointer leads into one
    // string shared by all callers, so copy the text before asking again.
    static const wchar_t* colorBookListPath(); // folders of colour books

private:
    ZrCmColor& m_color;
    bool m_metaAllowed;
    ZrCmColor m_curLayerColor;
    ZrCm::DialogTabs m_tabs;
};

// False without a host, or when the user closed it: the colour is as it was.
bool zredSetColorDialogTrueColor(ZrCmColor& color, bool allowMetaColor, const ZrCmColor& currentLayerColor,
                                 ZrCm::DialogTabs tabs);

// The ZR_DIALOG_VALUE lines declare the fields that the constructor fills, each with a getter, a
// setter and a starting value.
class ZrApLineWeightDialogParams : public ZrApHostDialogParams
{
public:
    ZrApLineWeightDialogParams() = default;
    // The list follows the order of the ZR_DIALOG_VALUE lines, as members are initialised in the
    // order they are declared. Move both together.
    ZrApLineWeightDialogParams(bool invokedFromOptions, short lineWeightUnits, ZrDb::LineWeight lineWeight,
                               bool lineWeightDisplay, short displayScaleFactor,
                               ZrDb::LineWeight lineWeightDefault, double lineWeightScale)
        : m_invokedFromOptions(invokedFromOptions), m_lineWeightUnits(lineWeightUnits),
          m_lineWeight(lineWeight), m_lineWeightDisplay(lineWeightDisplay),
          m_displayScaleFactor(displayScaleFactor), m_lineWeightDefault(lineWeightDefault),
          m_lineWeightScale(lineWeightScale)
    {
    }
    // The last argument is what the default constructor leaves: units and scales of 0, weights of
    // kDefaultWidth, flags off.
    ZR_DIALOG_VALUE(bool, invokedFromOptions, setInvokedFromOptions, false)
    ZR_DIALOG_VALUE(short, lineWeightUnits, setLineWeightUnits, 0) // as LWUNITS has them
    ZR_DIALOG_VALUE(ZrDb::LineWeight, lineWeight, setLineWeight, ZrDb::kDefaultWidth)
    ZR_DIALOG_VALUE(bool, lineWeightDisplay, setLineWeightDisplay, false)
    ZR_DIALOG_VALUE(short, displayScaleFactor, setDisplayScaleFactor, 0)
    ZR_DIALOG_VALUE(ZrDb::LineWeight, lineWeightDefault, setLineWeightDefault, ZrDb::kDefaultWidth)
    ZR_DIALOG_VALUE(double, lineWeightScale, setLineWeightScale, 0.0) // the same as a real
};

// Takes another font for a missing one.
class ZrApFontSelectDialogParams : public ZrApHostDialogParams
{
public:
    ZrApFontSelectDialogParams(bool findABigFontALT, bool calledFromShpload, const ZrString& unfoundFont,
                               const ZrString& textStyle)
        : m_findABigFontALT(findABigFontALT), m_calledFromShpload(calledFromShpload),
          m_unfoundFont(unfoundFont), m_textStyle(textStyle)
    {
    }
    bool findABigFontALT() const { return m_findABigFontALT; }
    bool calledFromShpload() const { return m_calledFromShpload; }
    // The pointers given out here lead into strings of this object, so they last no longer than it
    // does.
    const wchar_t* unfoundFont() const { return m_unfoundFont; }
    const wchar_t* textStyle() const { return m_textStyle; }
    // Empty until setSelectedFont is called, so an empty text means that no choice was made.
    // Another call of the setter may spoil a pointer taken before.
    const wchar_t* getSelectedFont() const { return m_selectedFont; }
    void setSelectedFont(const wchar_t* name) { m_selectedFont = name; }

private:
    bool m_findABigFontALT, m_calledFromShpload;
    ZrString m_unfoundFont, m_textStyle, m_selectedFont;
};

// The names stay the caller's while the dialog runs.
class ZrApLayerPickerDialogParams : public ZrApHostDialogParams
{
public:
    ZrApLayerPickerDialogParams() = default;
    explicit ZrApLayerPickerDialogParams(const ZrArray<const wchar_t*>& names) : m_names(names) {}
    const ZrArray<const wchar_t*>& getLayersName() const { return m_names; }
    const wchar_t* getSelectedLayerName() const { return m_selected; }
    // Kept as a string of its own, unlike the names on offer, so the choice can still be read when
    // those are gone.
    void setSelectedLayerName(const wchar_t* name) { m_selected = name; }

private:
    ZrArray<const wchar_t*> m_names;
    ZrString m_selected;
};

class ZrApPlotStyleDialogParams : public ZrApHostDialogParams
{
    ZR_DIALOG_VALUE(ZrString, getPlotStyleName, setPlotStyleName, {})
    ZR_DIALOG_VALUE(bool, getDisableLayerBlock, setDisableLayerBlock, false) // hides by layer and by block
};

// Of picked objects. The template is a number of the host's.
class ZrApLayerPlotStyleDialogParams : public ZrApHostDialogParams
{
public:
    // The window is a bare pointer that is only handed on, so the caller keeps it alive. The plot
    // style isn't an argument: it starts empty and goes through setPlotStyle.
    ZrApLayerPlotStyleDialogParams(unsigned idTemplate, void* wnd, bool disableLayerBlock)
        : m_idTemplate(idTemplate), m_wnd(wnd), m_disableLayerBlock(disableLayerBlock)
    {
    }
    unsigned getIDTemplate() const { return m_idTemplate; }
    void* getWnd() const { return m_wnd; }
    bool getDisableLayerBlock() const { return m_disableLayerBlock; }

private:
    unsigned m_idTemplate;
    void* m_wnd;
    bool m_disableLayerBlock;
    ZR_DIALOG_VALUE(ZrString, getPlotStyle, setPlotStyle, {})
};

// Null stands for no pattern.
class ZrApHatchPatternDialogParams : public ZrApHostDialogParams
{
public:
    // An empty string is turned into null here, so setPatternIn(L"") followed by patternIn() gives
    // null. Test for null before reading the name.
    const wchar_t* patternIn() const { return m_in.empty() ? nullptr : m_in.c_str(); }
    const wchar_t* patternOut() const { return m_out.empty() ? nullptr : m_out.c_str(); }
    void setPatternIn(const wchar_t* name) { m_in = name; }
    void setPatternOut(const wchar_t* name) { m_out = name; }

private:
    ZrString m_in, m_out;
    ZR_DIALOG_VALUE(bool, showCustomPattern, setShowCustomPattern, false)
    ZR_DIALOG_VALUE(bool, toggleMode, setToggleMode, false)
};

class ZrApHatchPatternStyleDialogParams : public ZrApHostDialogParams
{
public:
    ZrApHatchPatternStyleDialogParams() = default;
    // Fills the two fields declared below; without arguments the type is 0 and the name empty.
    ZrApHatchPatternStyleDialogParams(int patternType, const ZrString& patternName)
        : m_patternType(patternType), m_patternName(patternName)
    {
    }
    ZR_DIALOG_VALUE(int, patternType, setPatternType, 0)
    ZR_DIALOG_VALUE(ZrString, patternName, setPatternName, {})
};

class ZrApAnnoSelectScaleDialogParams : public ZrApHostDialogParams
{
    ZR_DIALOG_VALUE(ZrString, newScale, setNewScale, {})
    ZR_DIALOG_VALUE(bool, showDialog, setShowDialog, true) // the caller takes the new scale
};

class ZrApUcsIconDialogParams : public ZrApHostDialogParams
{
    ZR_DIALOG_VALUE(bool, getRedrawIcons, setRedrawIcons, false)
};

class ZrApUcsManDialogParams : public ZrApHostDialogParams
{
public:
    // Explicit keeps a plain number from turning into params unasked.
    explicit ZrApUcsManDialogParams(int tabIndex = -1) : m_tabIndex(tabIndex) {}
    ZR_DIALOG_VALUE(int, tabIndex, setTabIndex, -1) // -1: the dialog's own choice
};
