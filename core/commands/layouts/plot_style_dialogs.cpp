// PLOTSTYLE: the style of new objects, or of those that are picked, in dialogs of the host.
#include <optional>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "hostui/picker_dialogs.h"
#include "layouts/message_names.h"
#include "layouts/plot_style_names.h"
#include "selected/document_selections.h"
#include "selected/SSet.h"
#include "selection/pick_first.h"
#include "throat/command_state.h"
#include "ui/QnHostMessageBox.h"
#include "variables/system_variables.h"

// Takes over in ccPLOTSTYLE where modal dialogs aren't allowed or the host lacks one of the two.
void cchPLOTSTYLE();

namespace
{

// Empty: they differ.
ZrString commonStyle(const ZrDbObjectIdArray& objects)
{
    std::optional<ZrString> common;
    for (const ZrDbObjectId id : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        // Objects that don't open have no say; if none opens, the result is empty as well.
        if (!entity)
            continue;
        const ZrString style = plotStyleOf(*entity);
        if (common && !common->equalsNoCase(style))
            return {};
        common = style;
    }
    return common.value_or(ZrString());
}

// What lies on locked layers stays as it is, and isn't picked any more.
class LockedObjects
{
public:
    // The object must open for reading, as setStyle sees to by handing over only those that a
    // locked layer kept from being written.
    void leave(ZrDbObjectId object)
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(object);
        // Compared before m_layer is overwritten, and not for the first object, which has no layer
        // to be compared with. Once false it stays so: layers A, B, A count as several.
        m_isOneLayer = m_isOneLayer && (m_count == 0 || entity->layerId() == m_layer);
        m_layer = entity->layerId();
        ++m_count;
        pickedFirst().forget(object);
    }
    void report() const
    {
        if (m_count == 0)
            return;
        // Told once for all the objects that leave() took out, and before EXPERT is asked, which
        // silences the message alone.
        pickedFirst().tellChanged();
        const unsigned message = m_count == 1   ? Message::LockedObjectKeepsStyle
                                 : m_isOneLayer ? Message::LockedObjectsKeepStyle
                                                : Message::ObjectsOnLockedLayersKeepStyle;
        if (getSysVarInt(L"EXPERT") == 0)
            QnHostMessageBox::simple()->show(ZrString::format(rcCoreMsg(message), m_count),
                                             MessageBoxStyle::Stop, L"", UiButton::Ok);
    }

private:
    int m_count = 0;
    ZrDbObjectId m_layer;
    bool m_isOneLayer = true;
};

void setStyle(const ZrDbObjectIdArray& objects, const ZrString& given)
{
    const ZrString name = storedForm(given);
    LockedObjects locked;
    // Comes before the loop, so that the dictionary has the name by the time objects are given it.
    addUniqueToPlotStyleNameDictionary(name);
    for (const ZrDbObjectId id : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite);
        if (entity)
            entity->setPlotStyleName(name);
        else if (entity.openStatus() == Zorv::eOnLockedLayer)
            locked.leave(id);
    }
    locked.report();
}

} // namespace

void ccPLOTSTYLE()
{
    if (!zredIsModalUiAllowed() || !ZrApHostDialogPlotStyle::instance()->isAvailable() ||
        !ZrApHostDialogLayerPlotStyle::instance()->isAvailable())
        return cchPLOTSTYLE();
    // Here colours select the styles, so there are no names to give to objects.
    if (curDwg->plotStyleMode()) {
        QnHostMessageBox::simple()->show(wordsOf(Message::ColoursChooseStyles), MessageBoxStyle::Stop, L"",
                                         UiButton::Ok);
        return;
    }
    // With nothing picked the answer becomes CPLOTSTYLE, for new objects; a dialog that is broken
    // off changes nothing.
    if (!hasPickedFirst()) {
        ZrApPlotStyleDialogParams question;
        question.setPlotStyleName(getSysVarString(L"CPLOTSTYLE"));
        if (askInDialog<ZrApHostDialogPlotStyle>(question))
            setSysVarString(L"CPLOTSTYLE", question.getPlotStyleName());
        return;
    }
    constexpr unsigned dialogOfObjects = 253;
    // Kept in an array of its own, because setStyle may take locked objects out of the pick while
    // it goes through them.
    const ZrDbObjectIdArray picked = documentSelections()->picked.ids();
    ZrApLayerPlotStyleDialogParams question(dialogOfObjects, nullptr, false);
    question.setPlotStyle(commonStyle(picked));
    if (askInDialog<ZrApHostDialogLayerPlotStyle>(question))
        setStyle(picked, question.getPlotStyle());
}
