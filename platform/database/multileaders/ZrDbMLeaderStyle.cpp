/*
 * Holds one look for multileaders as an object in the drawing's style dictionary and files it
 * field by field. Filing in and setLook() both ask isPossible() before they touch the stored look,
 * so its limits hold after either. createDefaultMLeaderStyle() brings the parts together: it makes
 * the Standard style, fits its sizes to the drawing's measurement, names a text style and hands
 * the object to the dictionary.
 */
#include "database/ZrDbMLeaderStyle.h"

#include "database/entity/setters.h"
#include "database/filer/field_values.h"
#include "database/held_fields.h"
#include "database/text/used_style.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpObject.h"

ZR_RX_CLASS(ZrDbMLeaderStyle, L"ZrDbObject", zrrxInstantiateClass<ZrDbMLeaderStyle>, 0, L"MLEADERSTYLE")

using Status = Zorv::ErrorStatus;

namespace
{
struct Data : ZrDbImpObject {
    void fields(zr::Fields& f) override
    {
        // Reading goes into a copy, so that a refused record leaves the stored look as it was. In
        // writing, the copy is simply dropped.
        ZrMLeaderLook told = look;
#define ZR_LEADER_FIELD(type, name, ...) f(0, told.name);
#include "database/mleader_look.inc"
#undef ZR_LEADER_FIELD
        if (f.reads())
            told.isPossible() ? void(look = told) : f.refuse();
    }

    ZrMLeaderLook look;
};

Data& data(const ZrDbMLeaderStyle* style)
{
    return static_cast<Data&>(*style->imp());
}

// As large as dimensions.
ZrMLeaderLook usualLook(bool isMetric)
{
    ZrMLeaderLook look;
    if (isMetric) {
        look.textHeight = look.arrowheadSize = 2.5;
        look.gap = 1.25;
        look.landingLength = 5;
    }
    return look;
}
} // namespace

// A scale of 0 is that of annotative styles.
bool ZrMLeaderLook::isPossible() const
{
    const auto isSize = [](double value) { return std::isfinite(value) && value >= 0; };
    // Lengths may be 0 except for the text height. The block scale may be negative, but not 0 in
    // any direction.
    return isSize(gap) && isSize(landingLength) && isSize(arrowheadSize) && isSize(textHeight) &&
           textHeight > 0 && ZrDbDatabase::isValidLineWeight(lineWeight) && isSize(scale) &&
           std::isfinite(blockRotation) && zr::isFinite(blockScale) && blockScale.x != 0 &&
           blockScale.y != 0 && blockScale.z != 0;
}

ZrDbMLeaderStyle::ZrDbMLeaderStyle() : ZrDbObject(new Data) {}

ZrString ZrDbMLeaderStyle::name() const
{
    ZrString key;
    if (const ZrDbObjectPointer<ZrDbDictionary> styles(ownerId()); styles)
        styles->nameAt(objectId(), key);
    return key;
}

const ZrMLeaderLook& ZrDbMLeaderStyle::look() const
{
    return data(this).look;
}

Status ZrDbMLeaderStyle::setLook(const ZrMLeaderLook& look)
{
    return look.isPossible() ? zr::changeField(this, data(this).look, look) : Zorv::eBadArgument;
}

void zr::useSizes(ZrDbMLeaderStyle& style, bool isMetric)
{
    // Sizes are replaced only while the whole look is still the usual one of the other
    // measurement. The text style is copied in first so that it doesn't count, but a single
    // changed gap keeps all sizes as they are.
    const auto withItsLetters = [&](bool forMetric) {
        ZrMLeaderLook look = usualLook(forMetric);
        look.textStyle = style.look().textStyle;
        return look;
    };
    if (style.look() == withItsLetters(!isMetric))
        style.setLook(withItsLetters(isMetric));
}

void zr::nameTextStyle(ZrDbMLeaderStyle& style, ZrDbObjectId usual)
{
    if (!style.look().textStyle.isNull())
        return;
    ZrMLeaderLook look = style.look();
    look.textStyle = usual;
    style.setLook(look);
}

ZrDbObjectId createDefaultMLeaderStyle(ZrDbDatabase& drawing)
{
    constexpr const wchar_t* standard = L"Standard";
    ZrDbObjectId id;
    const ZrDbObjectPointer<ZrDbDictionary> styles(drawing.mLeaderStyleDictionaryId(), ZrDb::kForWrite);
    if (!styles || styles->getAt(standard, id) == Zorv::eOk)
        return id;
    auto style = std::make_unique<ZrDbMLeaderStyle>();
    zr::useSizes(*style, drawing.measurement() != 0);
    zr::nameTextStyle(*style, zr::standardTextStyle(&drawing));
    if (styles->setAt(standard, style.get(), id) != Zorv::eOk)
        return {};
    // The dictionary has the style now, so the pointer must let go of it. After a failed setAt()
    // it still owns the style and deletes it.
    style.release()->close();
    return id;
}
