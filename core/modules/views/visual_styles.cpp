#include "modules/views/visual_styles.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbVisualStyle.h"
#include "variables/message_names.h"
#include "viewports/generation_list.h"
#include "viewports/graphics_view.h"
#include "viewports/viewport_list.h"
#include "viewports/visual_styles.h"
#include "viewports/ZrViewport.h"
#include "views/message_names.h"
#include "views/style_questions.h"

using Status = Zorv::ErrorStatus;

namespace
{
constexpr const wchar_t* ofOneViewport = L"*";

Status answer(bool isSo)
{
    return isSo ? ZrVSUtil::Yes : ZrVSUtil::No;
}

ZrDbDatabase* orCurrent(ZrDbDatabase* drawing)
{
    return drawing ? drawing : static_cast<ZrDbDatabase*>(curDwg);
}

// What can be done with an id, for the style of that name.
template <class Use> Status withName(const wchar_t* name, const ZrDbDatabase* drawing, const Use& use)
{
    ZrDbObjectId id;
    const Status status = ZrVSUtil::getVSIdByName(id, name, drawing);
    return status == Zorv::eOk ? use(id) : status;
}

Status add(const wchar_t* name, ZrDbObjectId& made, const ZrGiVisualStyle& look, ZrDbDatabase* drawing)
{
    drawing = orCurrent(drawing);
    made = {};
    if (!drawing)
        return Zorv::eNullObject;
    if (!name || !*name)
        return Zorv::eBadArgument;
    if (ZrVSUtil::isVSExisting(name, drawing) == ZrVSUtil::Yes)
        return ZrVSUtil::NameIsTaken;
    made = keepVisualStyle(*drawing, name, look);
    return made.isNull() ? ZrVSUtil::NotThere : Zorv::eOk;
}
} // namespace

// --- The current viewport

Status ZrVSUtil::getCvpVSId(ZrDbObjectId& id)
{
    id = GetCurVP() ? GetCurVP()->visualStyleId() : ZrDbObjectId();
    return !GetCurVP() ? Zorv::eNothingThere : id.isNull() ? Zorv::eNullId : Zorv::eOk;
}

Status ZrVSUtil::getCvpVSName(ZrString& name)
{
    ZrDbObjectId id;
    const Status status = getCvpVSId(id);
    name = status == Zorv::eOk ? visualStyleName(id) : ZrString();
    if (status == Zorv::eOk && name.empty())
        name = getAnonymousVSName();
    return status;
}

Status ZrVSUtil::openCvpVS(ZrDbVisualStyle*& style, ZrDb::OpenMode mode)
{
    style = nullptr;
    ZrDbObjectId id;
    const Status status = getCvpVSId(id);
    return status == Zorv::eOk ? zrdbOpenObject(style, id, mode) : status;
}

Status ZrVSUtil::setCvpVSId(ZrDbObjectId id)
{
    if (!GetCurVP())
        return Zorv::eNothingThere;
    if (!isVisualStyle(id))
        return id.isNull() ? Zorv::eNullId : NotThere;
    return id == GetCurVP()->visualStyleId() || showVisualStyle(id) ? Zorv::eOk : Zorv::eWrongPlace;
}

Status ZrVSUtil::setCvpVSName(const wchar_t* name)
{
    return withName(name, nullptr, setCvpVSId);
}
Status ZrVSUtil::setCvpVS2d()
{
    return setCvpVSName(flatVisualStyle);
}

Status ZrVSUtil::isCvpVS2dType()
{
    ZrDbObjectId id;
    const Status status = getCvpVSId(id);
    return status == Zorv::eOk ? isVS2dType(id) : status;
}
Status ZrVSUtil::isCvpVS3dType()
{
    ZrDbObjectId id;
    const Status status = getCvpVSId(id);
    return status == Zorv::eOk ? isVS3dType(id) : status;
}

Status ZrVSUtil::setActVpsVSId(ZrDbObjectId id)
{
    const bool isOwn = isVSAnonymous(id) == Yes;
    Status status = Zorv::eOk;
    for (ALLVISWNDSIterHelper each; !each.done(); each.next()) {
        ZrDbObjectId shown = id;
        if (isOwn && GetCurVP()->visualStyleId() != id)
            status = addOneOffVS(shown, id);
        if (status == Zorv::eOk)
            status = setCvpVSId(shown);
    }
    return status;
}

ZrDbObjectId ZrVSUtil::getCurVportTableRecordId()
{
    return GetCurVP() && isTileModeOn() ? GetCurVP()->vpRecId() : ZrDbObjectId();
}

Status ZrVSUtil::viewres(bool set, short* percent)
{
    if (!GetCurVP() || !percent)
        return GetCurVP() ? Zorv::eBadArgument : Zorv::eNothingThere;
    short& kept = GetCurVP()->settings().circleZoomPercent;
    set ? kept = *percent : * percent = kept;
    return Zorv::eOk;
}

// --- Styles of a drawing

Status ZrVSUtil::addNewVS(const wchar_t* name, ZrDbObjectId& made, ZrDbDatabase* drawing)
{
    return add(name, made, {}, drawing);
}

Status ZrVSUtil::duplicateVS(const wchar_t* name, ZrDbObjectId& made, ZrDbObjectId source,
                             ZrDbDatabase* drawing)
{
    made = {};
    const ZrDbObjectPointer<ZrDbVisualStyle> style(source);
    return style ? add(name, made, style->look(), drawing) : NotThere;
}

Status ZrVSUtil::addOneOffVS(ZrDbObjectId& made, ZrDbObjectId source, ZrDbDatabase* drawing)
{
    return duplicateVS(ofOneViewport, made, source, drawing);
}
Status ZrVSUtil::addOneOffVS(ZrDbObjectId& made, const wchar_t* source, ZrDbDatabase* drawing)
{
    return withName(source, drawing, [&](ZrDbObjectId id) { return addOneOffVS(made, id, drawing); });
}

Status ZrVSUtil::copyVS(ZrDbObjectId target, ZrDbObjectId source)
{
    const ZrDbObjectPointer<ZrDbVisualStyle> from(source), to(target, ZrDb::kForWrite);
    return from && to ? to->setLook(from->look()) : NotThere;
}

Status ZrVSUtil::copyVisualStyle(const ZrDbVisualStyle* source, ZrDbVisualStyle* target)
{
    return source && target ? target->setLook(source->look()) : Zorv::eBadArgument;
}

Status ZrVSUtil::shademode(int mode, ZrDbObjectId& style, ZrDbObjectId current)
{
    if (mode >= 0 && mode < firstShadeMode)
        return getVSIdByName(style, mode == 0 ? flatVisualStyle : L"Wireframe");
    if (mode < firstShadeMode || mode > lastShadeMode)
        return Zorv::eOk;
    if (!isStyleOfCurrentView(current))
        return add(ofOneViewport, style, lookOfShadeMode(mode), nullptr);
    style = current;
    const ZrDbObjectPointer<ZrDbVisualStyle> own(current, ZrDb::kForWrite);
    return own ? own->setLook(lookOfShadeMode(mode)) : own.openStatus();
}

Status ZrVSUtil::renameVS(const wchar_t* newName, ZrDbObjectId id)
{
    ZrString name;
    if (const Status status = getVSNameById(name, id); status != Zorv::eOk)
        return status;
    if (!newName || !*newName)
        return Zorv::eBadArgument;
    const ZrDbObjectPointer<ZrDbDictionary> styles(id.database()->visualStyleDictionaryId(), ZrDb::kForWrite);
    return styles ? styles->setName(name, newName) : styles.openStatus();
}
Status ZrVSUtil::renameVS(const wchar_t* newName, const wchar_t* name, ZrDbDatabase* drawing)
{
    return withName(name, drawing, [=](ZrDbObjectId id) { return renameVS(newName, id); });
}

Status ZrVSUtil::deleteVS(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbVisualStyle> style(id, ZrDb::kForWrite);
    return style ? style->erase() : NotThere;
}
Status ZrVSUtil::deleteVS(const wchar_t* name, ZrDbDatabase* drawing)
{
    return withName(name, drawing, [](ZrDbObjectId id) { return deleteVS(id); });
}

void ZrVSUtil::PurgeUnUsedAnonymousVS(ZrDbDatabase* drawing)
{
    if (ZrDbDatabase* const its = orCurrent(drawing))
        eraseLeftVisualStyles(*its);
}

Status ZrVSUtil::getVSList(ZrArray<ZrDbObjectId>& ids, ZrDbDatabase* drawing)
{
    ids.clear();
    const ZrDbDatabase* const its = orCurrent(drawing);
    if (!its)
        return Zorv::eNullObject;
    for (const ZrString& name : visualStyleNames(*its))
        ids.append(visualStyleNamed(its, name));
    return Zorv::eOk;
}

Status ZrVSUtil::isVSOneOff(ZrDbObjectId id)
{
    return isVSAnonymous(id);
}

Status ZrVSUtil::isVSInUse(ZrDbObjectId id)
{
    if (!isVisualStyle(id))
        return NotThere;
    ZrDbObjectIdArray unused;
    unused.append(id);
    return answer(id.database()->purge(unused) != Zorv::eOk || unused.isEmpty());
}
Status ZrVSUtil::isVSInUse(const wchar_t* name, ZrDbDatabase* drawing)
{
    return withName(name, drawing, [](ZrDbObjectId id) { return isVSInUse(id); });
}

Status ZrVSUtil::isVSValidUserVisible(ZrDbObjectId id)
{
    const Status isOwn = isVSAnonymous(id);
    return isOwn == Yes ? No : isOwn == No ? Yes : isOwn;
}
Status ZrVSUtil::isVSValidUserVisible(const wchar_t* name, ZrDbDatabase* drawing)
{
    return withName(name, drawing, [](ZrDbObjectId id) { return isVSValidUserVisible(id); });
}

Status ZrVSUtil::isZorvDefault(ZrDbObjectId id)
{
    ZrString name;
    return answer(getVSNameById(name, id) == Zorv::eOk && isUsualVisualStyle(name));
}
Status ZrVSUtil::isZorvDefault(const wchar_t* name, ZrDbDatabase* drawing)
{
    return answer(withName(name, drawing, [](ZrDbObjectId id) { return isZorvDefault(id); }) == Yes);
}

Status ZrVSUtil::resetDefaultFactoryVS(ZrDbObjectId id)
{
    ZrString name;
    const ZrDbObjectPointer<ZrDbVisualStyle> style(id, ZrDb::kForWrite);
    if (!style || getVSNameById(name, id) != Zorv::eOk)
        return NotThere;
    return isUsualVisualStyle(name) ? style->setLook(usualVisualStyle(name)) : Zorv::eBadArgument;
}
Status ZrVSUtil::resetDefaultFactoryVS(const wchar_t* name, ZrDbDatabase* drawing)
{
    return withName(name, drawing, [](ZrDbObjectId id) { return resetDefaultFactoryVS(id); });
}

Status ZrVSUtil::getVSDescription(ZrDbObjectId id, ZrString& text)
{
    text.clear();
    const ZrDbObjectPointer<ZrDbVisualStyle> style(id);
    if (!style)
        return NotThere;
    text = style->description();
    return text.empty() ? getVSNameById(text, id) : Zorv::eOk;
}
Status ZrVSUtil::getVSDescription(const wchar_t* name, ZrString& text, ZrDbDatabase* drawing)
{
    return withName(name, drawing, [&](ZrDbObjectId id) { return getVSDescription(id, text); });
}

Status ZrVSUtil::setVSDescription(ZrDbObjectId id, const wchar_t* text)
{
    const ZrDbObjectPointer<ZrDbVisualStyle> style(id, ZrDb::kForWrite);
    return !text ? Zorv::eBadArgument : style ? style->setDescription(text) : NotThere;
}
Status ZrVSUtil::setVSDescription(const wchar_t* name, const wchar_t* text, ZrDbDatabase* drawing)
{
    return withName(name, drawing, [=](ZrDbObjectId id) { return setVSDescription(id, text); });
}

ZrString ZrVSUtil::getAnonymousVSName()
{
    return rcCoreMsg(Message::NameOfOwnStyle);
}

// --- Single values

namespace
{
constexpr const wchar_t* variables[] = {
#define ZR_STYLE_VALUE(name, type, field) L"" #name,
#include "modules/views/visual_style_values.inc"
#undef ZR_STYLE_VALUE
};

template <class Value, class Field>
Status exchange(bool set, Value* value, ZrDbObjectId& id, bool makesOwn, Field ZrGiVisualStyle::*field)
{
    if (!value)
        return Zorv::eBadArgument;
    const ZrDbObjectPointer<ZrDbVisualStyle> style(id);
    if (!style)
        return id.isNull() ? Zorv::eNullId : ZrVSUtil::NotThere;
    ZrGiVisualStyle look = style->look();
    if (!set) {
        *value = static_cast<Value>(look.*field);
        return Zorv::eOk;
    }
    const auto wanted = static_cast<Field>(*value);
    if (look.*field == wanted)
        return Zorv::eOk;
    look.*field = wanted;
    if (!makesOwn || isStyleOfCurrentView(id))
        return style->upgradeOpen() == Zorv::eOk ? style->setLook(look) : ZrVSUtil::NotThere;
    const Status status = add(ofOneViewport, id, look, id.database());
    return status == Zorv::eOk ? ZrVSUtil::HasOwnNow : status;
}
} // namespace

bool ZrVSUtil::IsVisualStyleSysVar(const wchar_t* name)
{
    return name && std::ranges::any_of(variables, [name = ZrString(name)](const wchar_t* each) {
               return name.equalsNoCase(each);
           });
}

#define ZR_STYLE_VALUE(name, type, field)                                                                    \
    Status ZrVSUtil::name(bool set, type* value, ZrDbObjectId& style, bool makesOwn)                         \
    {                                                                                                        \
        return exchange(set, value, style, makesOwn, &ZrGiVisualStyle::field);                               \
    }
#include "modules/views/visual_style_values.inc"
#undef ZR_STYLE_VALUE

Status ZrVSUtil::isVSAnonymous(ZrDbObjectId id)
{
    ZrString name;
    const Status status = getVSNameById(name, id);
    return status == Zorv::eOk ? answer(name.starts_with(L"*")) : status;
}

Status ZrVSUtil::isVS3dType(ZrDbObjectId id)
{
    const Status isFlat = isVS2dType(id);
    return isFlat == Yes ? No : isFlat == No ? Yes : isFlat;
}

Status ZrVSUtil::isVSExisting(const wchar_t* name, const ZrDbDatabase* drawing)
{
    ZrDbObjectId id;
    const Status status = getVSIdByName(id, name, drawing);
    return status == Zorv::eOk || status == NotThere ? answer(status == Zorv::eOk) : status;
}

Status ZrVSUtil::getVSIdByType(ZrDbObjectId& id, int type, const ZrDbDatabase* drawing)
{
    id = {};
    drawing = drawing ? drawing : curDwg;
    if (!drawing)
        return Zorv::eNullObject;
    const ZrDbObjectPointer<ZrDbDictionary> styles(drawing->visualStyleDictionaryId());
    if (styles)
        for (ZrDbDictionaryIterator each(styles); !each.done(); each.next())
            if (int its = 0; getVSTypeById(its, each.objectId()) == Zorv::eOk && its == type) {
                id = each.objectId();
                return Zorv::eOk;
            }
    return NotThere;
}
