#include "viewports/backgrounds.h"

#include "database/scene_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "viewports/suns.h"

namespace
{
const wchar_t* const dictionaryName = L"ZORV_BACKGROUND";

ZrString freeName(const ZrDbDictionary& dictionary)
{
    int number = dictionary.numEntries() + 1;
    while (dictionary.has(ZrString::format(L"%d", number)))
        ++number;
    return ZrString::format(L"%d", number);
}

// The view's own sun shines like that of the sky, and its copy of the sky follows that one.
template <class View> bool giveSun(View& view, const ZrDbSkyBackground& sky, ZrDbObjectId copy)
{
    if (!ZrDbObjectPointer<ZrDbSun>(sky.sunId()))
        return false;
    if (view.sunId().isErased())
        view.setSun(newSun(view.database(), {}));
    const ZrDbObjectPointer<ZrDbSkyBackground> own(copy, ZrDb::kForWrite);
    return own && own->setSunId(view.sunId()) == Zorv::eOk &&
           zredCopyZrDbSun(sky.sunId(), view.sunId()) == Zorv::eOk;
}

template <class View> bool giveBackground(View* view, ZrDbObjectId background)
{
    if (!view || !view->database())
        return false;
    const ZrDbObjectId before = view->background();
    if (!background.isNull() && before == background)
        return true;
    ZrDbObjectId copy;
    const bool isCopied =
        background.isNull() || ViewportBackground::cloneBackground(view->database(), background, copy);
    view->setBackground(copy);
    const ZrDbObjectPointer<ZrDbSkyBackground> sky(background);
    if (!isCopied || !sky || giveSun(*view, *sky, copy))
        return isCopied;
    view->setBackground(before);
    ViewportBackground::removeBackground(copy, view->database());
    return false;
}
} // namespace

bool ViewportBackground::backgroundDictionary(ZrDbDatabase* drawing, ZrDbObjectId& id, bool create)
{
    id = {};
    if (!drawing)
        return false;
    const ZrDbObjectPointer<ZrDbDictionary> all(drawing->namedObjectsDictionaryId(),
                                                create ? ZrDb::kForWrite : ZrDb::kForRead);
    if (!all || all->getAt(dictionaryName, id) == Zorv::eOk)
        return all;
    if (!create)
        return false;
    auto* const made = new ZrDbDictionary;
    if (all->setAt(dictionaryName, made, id) == Zorv::eOk)
        made->close();
    else
        delete made;
    return !id.isNull();
}

bool ViewportBackground::appendBackground(ZrDbDatabase* drawing, ZrDbBackground* background,
                                          const wchar_t* name, ZrDbObjectId& id)
{
    ZrDbObjectId place;
    if (!backgroundDictionary(drawing, place, true))
        return false;
    const ZrDbObjectPointer<ZrDbDictionary> dictionary(place, ZrDb::kForWrite);
    if (!dictionary ||
        dictionary->setAt(name ? ZrString(name) : freeName(*dictionary), background, id) != Zorv::eOk)
        return false;
    background->close();
    return true;
}

bool ViewportBackground::cloneBackground(ZrDbDatabase* drawing, ZrDbObjectId source, ZrDbObjectId& copy)
{
    copy = {};
    const ZrDbObjectPointer<ZrDbBackground> model(source);
    std::unique_ptr<ZrDbBackground> made(model ? ZrDbBackground::cast(model->clone()) : nullptr);
    if (!made || !appendBackground(drawing, made.get(), nullptr, copy))
        return false;
    (void)made.release(); // the drawing's
    return true;
}

bool ViewportBackground::removeBackground(ZrDbObjectId background, ZrDbDatabase* drawing)
{
    ZrDbObjectId place;
    if (background.isNull() || !backgroundDictionary(drawing, place, false))
        return false;
    const ZrDbObjectPointer<ZrDbDictionary> dictionary(place, ZrDb::kForWrite);
    return dictionary && dictionary->remove(background) == Zorv::eOk;
}

bool zrInternalSetBackground(ZrDbViewportTableRecord* tile, ZrDbObjectId background)
{
    return giveBackground(tile, background);
}

bool zrInternalSetBackground(ZrDbViewport* viewport, ZrDbObjectId background)
{
    return giveBackground(viewport, background);
}

bool zrInternalSetBackground(ZrDbViewTableRecord* view, ZrDbObjectId background)
{
    return giveBackground(view, background);
}
