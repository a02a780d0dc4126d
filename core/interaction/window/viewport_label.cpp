/*
 * Draws a row of words in the corner of the current viewport and turns mouse input on them into
 * highlights, tips, menus and commands. wordsOf lays the row out anew for each drawing and each
 * menu position, so the two agree without stored places. subViewportDraw marks each piece with the
 * number of its LabelPart, and LabelInput and tipOf read the numbers they get as the same enum.
 * The label keeps its highlight, while the press, the double click and the timer belong to one
 * LabelInput that serves the whole class. startViewportLabels attaches all this, and
 * stopViewportLabels detaches it.
 */
#include "window/viewport_label.h"

#include <algorithm>
#include <array>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/shown_space.h"
#include "display/display_services.h"
#include "documents/CContextSwitch.h"
#include "documents/ZrApDocImpManager.h"
#include "gi/ZrGiWorldDraw.h"
#include "pal/messages.h"
#include "regeneration/plot_queries.h"
#include "requests/ZrEdInputProcessorExtension.h"
#include "runtime/ZrPoint.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "throat/CCmdThroat.h"
#include "transients/text_and_pictures.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "viewports/element_extensions.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_names.h"
#include "viewports/ZrViewport.h"
#include "viewports/ZrViewportUiHost.h"
#include "window/corner_tip.h"
#include "window/corner_words.h"
#include "window/message_names.h"
#include "window/over_current_viewport.h"
#include "window/ZrApViewImp.h"

ZR_RX_QUEUED_CLASS(ZrVportApprCtrl, L"ZrGiDrawable", nullptr)

namespace WindowMessage = zr::WindowMessage;

namespace
{
// Serves as the left margin in wordsOf, as the drop below the upper edge in subViewportDraw and
// again in menuCorner, so a change moves words and menus together.
constexpr int distance = 4; // pixels from the corner of the viewport

struct Words {
    LabelPart part; // None: a line between two of them
    ZrString text;
    int left = 0, width = 0; // from the corner of the viewport
};

// Gives the pieces in reading order with their places filled in. Texts are asked for at each call,
// so a changed view or style shows at the next drawing.
std::array<Words, 5> wordsOf(const ZrViewport& viewport)
{
    ZrString view;
    getCurrentViewName(&viewport, view);
    std::array<Words, 5> words{{{LabelPart::Viewport, L"+"},
                                {LabelPart::None, L"|"},
                                {LabelPart::View, view},
                                {LabelPart::None, L"|"},
                                {LabelPart::Style, shadeModeName(viewport)}}};
    // Pieces follow each other without a gap: with widths of 10, 6 and 40, the first three start
    // at 4, 14 and 20.
    int left = distance;
    for (Words& each : words) {
        each.left = left;
        each.width = widthOfCornerWords(each.text);
        left += each.width;
    }
    return words;
}
} // namespace

ZrVportApprCtrl::ZrVportApprCtrl(ZrViewport* viewport) : GsTransient(ViewportElement::Label)
{
    setViewport(viewport);
}

bool ZrVportApprCtrl::enabled() const
{
    return ZrRxVariablesDictionary::getBool(L"VPCONTROL", true);
}

bool ZrVportApprCtrl::syncToViewport(ZrViewport* viewport)
{
    setViewport(viewport);
    return true;
}

std::unique_ptr<ZrVqInCanvasControl> ZrVportApprCtrl::newInCanvasUIControl() const
{
    constexpr ZrVqInCanvasControl::ControlId label = 2;
    return std::make_unique<ZrVqInCanvasControl>(this, label);
}

void ZrVportApprCtrl::highlight(LabelPart part)
{
    // The exchange stores the new part and yields the old one, so moving within one word asks for
    // no update.
    if (std::exchange(m_highlighted, part) != part)
        ZrViewportUiHost(viewport()).updateElement(this);
}

// Bounds of a viewport count rows from below, the result counts them from above. In a window of
// 600 rows, a viewport with its top at 599 and words 16 high give 600 - 1 - 599 + 4 + 16 = 20.
ZrPoint<int> ZrVportApprCtrl::menuCorner(LabelPart part) const
{
    int left = 0, bottom = 0, right = 0, top = 0;
    viewport()->windowBounds(left, bottom, right, top);
    const auto words = wordsOf(*viewport());
    // The result is used without a test for the end. That holds because each LabelPart occurs in
    // the array, None through its lines.
    const auto found = std::ranges::find(words, part, &Words::part);
    const int rows = ZrApViewImp::getImp(curView())->clientAreaSize().cy;
    return {left + found->left,
            rows - 1 - top + distance + paintCornerWords(*viewport(), found->text).height()};
}

void ZrVportApprCtrl::subViewportDraw(ZrGiViewportDraw* draw)
{
    const ZrViewport* const own = viewport();
    // Window number 1, which is kSheet in viewport_services.cpp, gets no label, nor does a
    // viewport other than the one firstviswind gives.
    if (own != firstviswind() || !enabled() || inPlot() || inPlotPreview() || own->windowNumber() == 1)
        return;
    int left, bottom, right, top;
    own->windowBounds(left, bottom, right, top);
    for (const Words& each : wordsOf(*own)) {
        // Lines have the part None, and so has m_highlighted while nothing is highlighted. Without
        // the first test they would light up then.
        const bool isHighlighted = each.part != LabelPart::None && each.part == m_highlighted;
        // Set ahead of both drawings, so that rim and words of a piece carry the same marker: 1 to
        // 3 for words, 0 for lines.
        draw->subEntityTraits().setSelectionMarker(static_cast<long long>(each.part));
        // Measured from the lower left corner of the viewport, hence the difference: a bottom of
        // 100 and a top of 500 give a height of 396.
        const ZrGePoint2d place(each.left, top - bottom - distance);
        drawOnScreen(*draw, paintRimOfCornerWords(*own, each.text), place);
        drawOnScreen(*draw, paintCornerWords(*own, each.text, isHighlighted, WordsGround::Clear), place);
    }
}

namespace
{
// Looked up at each use rather than kept, since another viewport may have become current in
// between. Callers have to test for null.
ZrVportApprCtrl* currentLabel()
{
    return GetCurVP() ? ZrVportApprCtrl::cast(ZrViewportUiHost(GetCurVP()).getElement(ViewportElement::Label))
                      : nullptr;
}

CornerTipText tipOf(long long part)
{
    // Indexed by the number of a LabelPart, so the rows must keep the order of that enum: 2, the
    // View, picks ViewTip and ViewTipMore. A new part needs its row here.
    constexpr std::pair<unsigned, unsigned> texts[] = {{},
                                                       {Message::TilesTip, Message::TilesTipMore},
                                                       {Message::ViewTip, Message::ViewTipMore},
                                                       {Message::StyleTip, Message::StyleTipMore}};
    const ZrVportApprCtrl* const label = currentLabel();
    if (!label)
        return {};
    const auto [title, text] = texts[part];
    return {label->viewport(),
            label->menuCorner(static_cast<LabelPart>(part)),
            {rcCoreMsg(title), rcCoreMsg(text)}};
}

// A click opens the menu of a part. The first part waits: a double click there changes the tiles.
class LabelInput : public ZrEdInputProcessorExtension
{
public:
    // Gives true only for a press, release or double click on a word. Moves, lines and input
    // during a command give false.
    bool onDeviceInput(ZrGiDrawable* drawable, long long part, unsigned message, unsigned long long,
                       long long) override
    {
        ZrVportApprCtrl* const label = ZrVportApprCtrl::cast(drawable);
        const auto under = static_cast<LabelPart>(part);
        if (!label || !CCmdThroat::IsQuiescent()) { // places are clicked through it
            if (label)
                label->highlight(LabelPart::None);
            return m_tip.end(), false;
        }
        switch (message) {
        case WindowMessage::MouseMove:
            label->highlight(under);
            m_tip.follow(part);
            return false; // the cursor follows
        case WindowMessage::MouseLeave:
            label->highlight(LabelPart::None);
            m_tip.end();
            return false;
        case WindowMessage::LeftDown:
            label->highlight(under);
            m_tip.end();
            m_pressed = under;
            return under != LabelPart::None;
        case WindowMessage::LeftUp:
            // The exchange forgets the press whatever comes of it, so one press counts for one
            // release. Pressed on the view and released on the style, nothing opens.
            if (std::exchange(m_pressed, LabelPart::None) != under)
                return false; // the press has made the viewport current, and there were no words before
            if (under == LabelPart::Viewport)
                waitForSecondClick();
            else if (under != LabelPart::None)
                offer(*label, under);
            return under != LabelPart::None;
        case WindowMessage::LeftDouble:
            // The release that follows must pass the test in LeftUp, too: on the first part it
            // then reaches waitForSecondClick, which clears m_isDouble.
            m_pressed = under;
            if (under == LabelPart::Viewport)
                changeTiles();
            return under != LabelPart::None;
        default: return false;
        }
    }

private:
    // The menu keeps it from hearing that the pointer leaves.
    static void offer(ZrVportApprCtrl& label, LabelPart part)
    {
        showLabelMenu(label, part);
        label.highlight(LabelPart::None);
    }

    // The release of a double click comes here, too.
    void waitForSecondClick()
    {
        constexpr int milliseconds = 500;
        // A single click starts the timer on its release, and the menu comes when it ends. In a
        // double click the first release starts it, changeTiles stops it, and the second release
        // only clears the flag here.
        if (std::exchange(m_isDouble, false) || m_timer)
            return;
        m_timer = ZrApViewImp::getImp(curView())->addTimer(milliseconds, wasSingleClick, this, false);
    }

    static bool wasSingleClick(void* input, unsigned long long)
    {
        // Cleared first, as waitForSecondClick starts no timer while this isn't 0.
        static_cast<LabelInput*>(input)->m_timer = 0;
        // Meanwhile a command may have started or another viewport become current, so both are
        // asked again, and the menu opens at the label that is current now.
        if (ZrVportApprCtrl* const label = currentLabel(); label && CCmdThroat::IsQuiescent())
            offer(*label, LabelPart::Viewport);
        return false;
    }

    // Between one and several, or a viewport of a layout and its sheet.
    void changeTiles()
    {
        m_isDouble = true;
        // Otherwise the menu of the first click would still open over the changed tiles.
        if (m_timer)
            ZrApViewImp::getImp(curView())->removeTimer(std::exchange(m_timer, 0));
        const wchar_t* const command = isTileModeOn()                           ? L"\x03\x03_-VPORTS _T "
                                       : getSysVarInt(L"VPMAXIMIZEDSTATE") != 0 ? L"\x03\x03_VPMIN "
                                                                                : L"\x03\x03_VPMAX ";
        zredSendCommandToExecute(zrDocManagerPtr()->curDocument(), command, true, false, true);
    }

    unsigned long long m_timer = 0; // until then a second click may follow
    bool m_isDouble = false;
    LabelPart m_pressed = LabelPart::None;
    CornerTip m_tip{tipOf};
};

// Registered by its address, so it has to outlive the registration.
ElementFactory<ZrVportApprCtrl> factory;
} // namespace

void renewViewportLabel()
{
    if (GetCurVP())
        OverCurrentViewport<ZrVportApprCtrl>::showAnew(
            ZrViewportUiHost(GetCurVP()).getElement(ViewportElement::Label), GetCurVP());
}
// Initialising this constant registers the callback; nobody reads its value.
[[maybe_unused]] static const bool followsSwitch =
    whenVariableChanges(L"VPCONTROL", [] { inEachDocument(renewViewportLabel); });

void startViewportLabels()
{
    using Event = ZrVpUiHostEvent;
    // Both are made once and kept, so a start after a stop attaches the same objects again.
    static auto* const follower = new OverCurrentViewport<ZrVportApprCtrl>; // classes end late
    static auto* const input = new LabelInput;
    ZrVportApprCtrl::desc()->addX(ZrVportUiStateChangeExtension::desc(), follower);
    ZrVportApprCtrl::desc()->addX(ZrEdInputProcessorExtension::desc(), input);
    ZrVportUiElementsMgr::GetInstance().RegisterClassFactory(
        ViewportElement::Label, &factory,
        Event::DocumentBecameCurrent | Event::ViewInitialized | Event::ViewportSplit | Event::LayoutSwitched,
        Event::DocumentToBeDestroyed | Event::ViewportBeginsToClose);
}

// Goes backwards through the start: the factory leaves before the extensions that its labels rely
// on.
void stopViewportLabels()
{
    ZrVportUiElementsMgr::GetInstance().UnRegisterClassFactory(ViewportElement::Label);
    ZrVportApprCtrl::desc()->delX(ZrEdInputProcessorExtension::desc());
    ZrVportApprCtrl::desc()->delX(ZrVportUiStateChangeExtension::desc());
}
