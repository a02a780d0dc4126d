/*
 * Lets the user step through objects that lie on each other at one place. A first press() collects
 * the offers; further clicks and the pointer on the list change the index through show(), and
 * accept() or cancel() ends it through finish(). Outside of commands show() really changes what is
 * picked, so accepting just keeps it. In a command the offer is merely marked, and accept() hands
 * it to the engine. Offers being there is what makes the object active.
 */
#include "hovering/OverlapSelectionMgr.h"

#include "application/current_drawing.h"
#include "application/object_words.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "dynamicinput/box_picture.h"
#include "hovering/ZrRolloverHighlightingEngine.h"
#include "pal/messages.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selected/document_selections.h"
#include "selection/pick_first.h"
#include "selection/private/Offered.h"
#include "selection/private/pick_merge.h"
#include "selection/ZrQueryEntity.h"
#include "settings/preferences.h"
#include "throat/CCmdThroat.h"
#include "variables/system_variables.h"
#include "viewaids/OverlayPicture.h"
#include "viewports/ZrViewport.h"

OverlapSelectionMgr::OverlapSelectionMgr(ZrRolloverHighlightingEngine& engine) : m_engine(engine) {}
// Defined here because the unique_ptr members need the complete Offered and OverlayPicture to
// delete them.
OverlapSelectionMgr::~OverlapSelectionMgr() = default;

bool OverlapSelectionMgr::press(const ZrGePoint3d& place, int queryFlags, const ZrRolloverEntityChain& shown,
                                ZrPoint<int> pixel, unsigned keyFlags)
{
    if (isActive() && rowAt(pixel) >= 0) {
        accept();
        return true;
    }
    if (isActive() && !m_hasMoved) {
        // One more state than offers: with three the index goes 0, 1, 2, 3, 0, where 3 stands for
        // none of them.
        show((m_index + 1) % (m_offers.size() + 1));
        return true;
    }
    // A choice at another place is settled first, so that what is picked then already holds it
    // when it is saved below.
    accept();
    std::vector<SSet> offers = ZrQueryEntity().DoOffers(place, queryFlags, RejectBit::OtherSpace);
    // With fewer than two there is nothing to choose, and the click goes on to others.
    if (offers.size() < 2)
        return false;
    const auto first =
        std::ranges::find_if(offers, [&](const SSet& offer) { return offer.find(shown.top()) >= 0; });
    if (first != offers.end())
        std::ranges::rotate(offers, first);
    m_offers = std::move(offers);
    m_hasMoved = false;
    m_pixel = pixel;
    m_keyFlags = keyFlags;
    m_adds = isPickaddSSetAddMode() || keyFlags & zr::KeyFlag::Shift;
    m_isInCommand = !CCmdThroat::IsQuiescent(); // or a program asks
    if (!m_isInCommand)
        m_before = documentSelections()->picked;
    show(0);
    return true;
}

void OverlapSelectionMgr::show(std::size_t index)
{
    m_index = index;
    m_marked.reset();
    showList();
    const SSet* const offer = index < m_offers.size() ? &m_offers[index] : nullptr;
    if (m_isInCommand) {
        if (offer)
            m_marked = std::make_unique<Offered>(*offer, currentInputPointManager()->currentSelectionSet());
        return;
    }
    // Built from the saved selection each time, so offers shown earlier don't pile up. Past the
    // last offer this is just what was picked before, even when a pick would replace it.
    SSet wanted = offer && !m_adds ? SSet() : m_before;
    if (offer)
        kOpAddSelection(*offer, wanted, {false});
    pickedFirst().replaceAndTell(wanted);
    pickedFirst().show();
}

// The list

static ZrString nameOf(const SSet& offer)
{
    const ZrDbObjectPointer<ZrDbEntity> entity((*offer.begin()).entity);
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity ? entity->layerId() : ZrDbObjectId());
    // Either may fail to open; the row still needs a name, as rows and offers are matched by their
    // number.
    if (!layer)
        return L"?";
    const auto* const block = ZrDbBlockReference::cast(entity); // symbols lie on one layer, mostly
    const ZrString kind = block ? ZrDbSymbolUtilities::getSymbolName(block->blockTableRecord())
                                : ZrString(wordFor(*entity->isA()));
    const ZrString name = ZrString::format(L"%s (%s)", kind, layer->getName());
    // The first object gives the name, the others are counted: three make "Circle (Walls) + 2".
    return offer.count() > 1 ? ZrString::format(L"%s + %d", name, offer.count() - 1) : name;
}

void OverlapSelectionMgr::showList()
{
    constexpr int withList = 2;
    const ZrViewport* const viewport = GetCurVP();
    // Without a list there are no rows, so rowAt() finds nothing and clicks alone do the stepping.
    if (!viewport || getSysVarInt(L"SELECTIONCYCLING") != withList)
        return;
    std::vector<InputBox> names;
    for (std::size_t i = 0; i < m_offers.size(); ++i)
        names.push_back({nameOf(m_offers[i]), i == m_index ? InputBox::Focused : InputBox::Plain});
    BoxPicture picture = paintBoxes(*viewport, {}, names);
    m_rows = std::move(picture.column);
    if (!m_list)
        m_list = std::make_unique<OverlayPicture>();
    // Stays at the first click's pixel, so the list doesn't wander while its focused row changes.
    m_list->show({}, {{}, viewport->pixelToDisplay(m_pixel), std::move(picture.image)});
}

int OverlapSelectionMgr::rowAt(ZrPoint<int> pixel) const
{
    const ZrPoint<int> at = m_list ? m_list->inLabel(pixel) : ZrPoint<int>();
    const auto found =
        std::ranges::find_if(m_rows, [&](const PixelRect& row) { return row.contains(at.x, at.y); });
    return m_list && found != m_rows.end() ? static_cast<int>(found - m_rows.begin()) : -1;
}

bool OverlapSelectionMgr::pointerMoved(ZrPoint<int> pixel)
{
    // From now on a click beside the list ends this choice instead of stepping on.
    m_hasMoved = true;
    const int row = rowAt(pixel);
    // Moves within one row change nothing, so the selection isn't set again for each pixel.
    if (row >= 0 && static_cast<std::size_t>(row) != m_index)
        show(static_cast<std::size_t>(row));
    return row >= 0;
}

bool OverlapSelectionMgr::takesKey(unsigned key)
{
    if (!isActive() || (key != zr::Key::Space && key != zr::Key::Enter && key != zr::Key::Escape))
        return false;
    key == zr::Key::Escape ? cancel() : accept();
    return true;
}

void OverlapSelectionMgr::accept()
{
    if (!isActive())
        return;
    // Copied, because finish() clears the offers. It is empty when the index is past the last one,
    // and then nothing is picked.
    const SSet chosen = m_index < m_offers.size() ? m_offers[m_index] : SSet();
    finish();
    // Comes after finish(), as the engine treats this as another press and must not find a choice
    // still going on. Outside of commands show() has already picked it.
    if (m_isInCommand && !chosen.is_empty())
        m_engine.pick(ZrRolloverEntityChain(*chosen.begin()), m_pixel, m_keyFlags);
}

void OverlapSelectionMgr::cancel()
{
    if (!isActive())
        return;
    // The index past the last offer brings back the old selection. This has to come before
    // finish(), which wipes it.
    show(m_offers.size());
    finish();
}

void OverlapSelectionMgr::finish()
{
    m_marked.reset();
    m_list.reset();
    m_rows.clear();
    // From here isActive() is false. The pixel, the keys and the command flag stay, as accept()
    // still reads them.
    m_offers.clear();
    m_before.wipe(false);
}
