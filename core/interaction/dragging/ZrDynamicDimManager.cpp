/*
 * Keeps the dimensions shown beside a drag, decides which one has the focus and gives them their
 * look. setDimData replaces the records: takeOver puts the focal one first, then applyDynDimStyle
 * scales and frames them. Later focus changes run through moveFocus, which restyles, since the
 * frame follows m_focal. Stepping forward or back uses nextIndex or prevEditableIndex, while
 * synchFocalIndex follows the focal bits that the owner of the records sets. The records are only
 * pointed to, so they have to outlive their use here; the text colour override is shared by all
 * managers.
 */
#include "dragging/ZrDynamicDimManager.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/ZrDbDimData.h"
#include "display/display_services.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/dragger.h"
#include "dragging/dynamic_dimension_styles.h"
#include "dragging/shown_sizes.h"
#include "dragging/ZrDragger.h"
#include "requests/dynamic_input_mode.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{

bool showsDimensions()
{
    const int mode = dynamicInputMode();
    return mode == 2 || mode == 3;
}

bool isVisible(const ZrDbDimData* data)
{
    return data && data->dimension && !data->has(DimDataFlag::NeverShown) &&
           !(data->has(DimDataFlag::HiddenWhileZero) && data->dimension->measurement() == 0);
}

// The user may have chosen which sizes he wants to see.
bool isWanted(const ZrDbDimData* data)
{
    constexpr int chosenOnes = 2;
    return getSysVarInt(L"DYNDIVIS") != chosenOnes || dynamicInputMode() <= 0 ||
           isSizeWanted(data, static_cast<unsigned>(getSysVarInt(L"DYNDIGRIP")));
}

bool canHaveFocus(const ZrDbDimData* data)
{
    return isVisible(data) && data->has(DimDataFlag::Editable);
}

} // namespace

ZrDynamicDimManager::ZrDynamicDimManager(const Records* data) : m_isActive(showsDimensions())
{
    setDimData(data, true);
}

ZrDynamicDimManager::~ZrDynamicDimManager()
{
    // The engines hold a bare pointer to this manager, so each must drop it before the memory
    // goes. A document that nobody shows has no engine.
    if (const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj())
        for (const ZrApDocImpDocument* document : documents->documents())
            if (ZrDragger* const dragger = ZrDragger::of(document))
                dragger->forget(this);
}

ZrDynamicDimManager* curDynDimMgr()
{
    const ZrDragger* const dragger = curDragger();
    return dragger ? dragger->dynDimManager() : nullptr;
}

bool ZrDynamicDimManager::setDimData(const Records* data, bool resetFocus)
{
    if (!data)
        return false;
    const int focal = takeOver(*data);
    if (resetFocus)
        m_focal = m_followed = focal;
    // The new list may be shorter: a focus of 4 over three records becomes 2, and an empty list
    // gives −1.
    m_focal = std::min(m_focal, m_data.length() - 1);
    m_edited = std::min(m_edited, m_data.length() - 1);
    applyDynDimStyle();
    return true;
}

void ZrDynamicDimManager::setIsActive(bool active)
{
    m_isActive = active && showsDimensions();
}

// Where the focus starts. Only one record keeps its focal bit; without any, the first that can be typed gets
// it.
int ZrDynamicDimManager::takeOver(const Records& data)
{
    ZrDbDimData* candidate = nullptr;
    int focal = -1;
    for (int i = 0; i < data.length(); ++i) {
        if (!canHaveFocus(data[i]))
            continue;
        // Once a focal record is found, the bit is cleared on later ones. The first holder must
        // also be wanted, otherwise the search goes on.
        if (data[i]->has(DimDataFlag::Focal) && focal >= 0)
            data[i]->set(DimDataFlag::Focal, false);
        else if (!isWanted(data[i]))
            continue;
        else if (data[i]->has(DimDataFlag::Focal))
            focal = i;
        else if (!candidate)
            candidate = data[i];
    }
    // Only records not yet in m_data are dressed, which is why this runs before the list is
    // replaced; afterwards none would look new.
    for (ZrDbDimData* const each : data)
        if (each && each->dimension && !m_data.contains(each))
            ZrDbCustomDynStyleNotifier::instance().dress(*each->dimension, curDwg);
    // The rotation below keeps the cyclic order: A, B, C, D with focal C become C, D, A, B.
    m_data = data;
    if (focal >= 0)
        std::rotate(m_data.begin(), m_data.begin() + focal, m_data.end());
    else if (candidate)
        candidate->set(DimDataFlag::Focal, true);
    return focal >= 0 || candidate ? 0 : -1;
}

// Focus

ZrDbDimData* ZrDynamicDimManager::focalData() const
{
    return m_focal >= 0 && m_focal < m_data.length() ? m_data[m_focal] : nullptr;
}

// From the one after the focus, round to the focus itself.
int ZrDynamicDimManager::nextIndex(bool editableOnly) const
{
    const int count = m_data.length();
    for (int step = 1; step <= count; ++step) {
        const int index = (m_focal + step) % count;
        const ZrDbDimData* const data = m_data[index];
        if (isVisible(data) && isWanted(data) && (!editableOnly || data->has(DimDataFlag::Editable)))
            return index;
    }
    return count ? 0 : -1;
}

int ZrDynamicDimManager::nextEditableIndex() const
{
    return nextIndex(true);
}
int ZrDynamicDimManager::nextVisibleIndex() const
{
    return nextIndex(false);
}

static bool* allowsNoFocus()
{
    struct NoFocus {
        bool isAllowed = false;
    };
    return GetDocGlobals() ? &GetDocGlobals()->part<NoFocus>().isAllowed : nullptr;
}

bool zredIsDynDimZeroFocusStateAllowed()
{
    return allowsNoFocus() && *allowsNoFocus();
}

void zredSetDynDimZeroFocusStateAllowed(bool allowed)
{
    if (bool* const now = allowsNoFocus())
        *now = allowed;
}

int ZrDynamicDimManager::prevEditableIndex() const
{
    if (m_data.isEmpty())
        return -1;
    // Counts down without wrapping: of four records, focus 2 tries 1 and 0, while focus 0 or −1
    // starts at 3. Without a match, −1 takes the focus away where the document allows that.
    for (int index = (m_focal > 0 ? m_focal : m_data.length()) - 1; index >= 0; --index)
        if (canHaveFocus(m_data[index]) && isWanted(m_data[index]))
            return index;
    return zredIsDynDimZeroFocusStateAllowed() ? -1 : 0;
}

bool ZrDynamicDimManager::moveFocus(int index)
{
    m_focal = index;
    applyDynDimStyle();
    return true;
}

bool ZrDynamicDimManager::setFocusByIndex(int index)
{
    // −1 is a valid target and removes the focus. An unchanged index gives false, so stepping
    // round to the sole editable size reports no move.
    return index >= -1 && index < m_data.length() && index != m_focal && moveFocus(index);
}
bool ZrDynamicDimManager::incrementFocus()
{
    return setFocusByIndex(nextEditableIndex());
}
bool ZrDynamicDimManager::decrementFocus()
{
    return setFocusByIndex(prevEditableIndex());
}

bool ZrDynamicDimManager::setFocalIndex(const ZrDbDimData* data)
{
    const auto found = std::find(m_data.begin(), m_data.end(), data);
    return found != m_data.end() && moveFocus(static_cast<int>(found - m_data.begin()));
}

bool ZrDynamicDimManager::synchFocalIndex()
{
    const auto found = std::find_if(m_data.begin(), m_data.end(), [](const ZrDbDimData* data) {
        return data && data->has(DimDataFlag::Editable) && data->has(DimDataFlag::Focal) && isWanted(data);
    });
    if (found == m_data.end())
        return false;
    const int index = static_cast<int>(found - m_data.begin());
    // A hidden holder of the bit can't keep the focus, so the focus moves on, but only if it
    // stands there.
    if (!isVisible(*found))
        return m_focal == index && moveFocus(nextEditableIndex());
    // Obeys the bit only when it has moved since last time, so a focus that the user chose
    // survives: with the bit still at 2 and the focus stepped to 3, nothing happens; once the bit
    // goes to 1, the focus follows.
    return std::exchange(m_followed, index) != index && moveFocus(index);
}

ZrGePoint3d ZrDynamicDimManager::dimTextPosition() const
{
    const ZrDbDimData* const data = focalData();
    return data && data->dimension ? data->dimension->textPosition() : ZrGePoint3d();
}

std::vector<ZrGePoint3d> ZrDynamicDimManager::textPositions() const
{
    std::vector<ZrGePoint3d> positions;
    for (const ZrDbDimData* data : m_data)
        if (isVisible(data) && isWanted(data))
            positions.push_back(data->dimension->textPosition());
    return positions;
}

// Typing

bool ZrDynamicDimManager::setEditIndex()
{
    // Kept apart from m_focal, so that typing stays with this record when the focus moves on.
    m_edited = m_focal;
    return !m_data.isEmpty();
}

ZrDbDimData* ZrDynamicDimManager::editData() const
{
    ZrDbDimData* const data = m_edited >= 0 && m_edited < m_data.length() ? m_data[m_edited] : nullptr;
    // Fetching the record also clears its Withdrawn bit, so even a mere look changes it.
    if (data)
        data->set(DimDataFlag::Withdrawn, false);
    return data;
}

void ZrDynamicDimManager::setTypedValue(double value)
{
    m_typedValue = value;
    m_isValueTyped = true;
}

// Look

double ZrDynamicDimManager::calcDimScale()
{
    constexpr double pixels = 100;
    const ZrViewport* const viewport = GetCurVP();
    // At 0.02 units per pixel and a DPI factor of 1.5 this gives 0.02 × 100 × 1.5 = 3; without a
    // viewport, the DPI factor alone.
    return (viewport ? viewport->scale().displayPerPixel * pixels : 1) * double{zredGetDpiScalingValue()};
}

static std::optional<ZrCmColor>& textColour()
{
    static std::optional<ZrCmColor> colour;
    return colour;
}

void ZrDynamicDimManager::setDimclrtOverride(const ZrCmColor& colour)
{
    textColour() = colour;
}
void ZrDynamicDimManager::clearDimclrtOverride()
{
    textColour().reset();
}

// The one in focus stands in a frame.
void ZrDynamicDimManager::applyDynDimStyle() const
{
    constexpr double dotSize = 0.3, dragged = 0.5;
    const double scale = calcDimScale() * dragged;
    for (int i = 0; i < m_data.length(); ++i) {
        if (!m_data[i] || !m_data[i]->dimension)
            continue;
        ZrDbDimension& dimension = *m_data[i]->dimension;
        // A negative gap makes the frame, so the sign left from an earlier pass has to go first:
        // −0.09 becomes 0.09 before the focus decides again.
        const double gap = std::abs(dimension.dimgap());
        dimension.setDimscale(scale);
        dimension.setDimasz(dotSize);
        dimension.setDimgap(i == m_focal ? -gap : gap);
        ZrCmEntityColor own;
        const bool hasOwn = ZrEdDynDimStyleOverride::getDynDimTextColor(m_data[i], own) == Zorv::eOk;
        dimension.setDimclrt(hasOwn ? own : textColour().value_or(ZrCmEntityColor(ZrCm::kByBlock)));
    }
}
