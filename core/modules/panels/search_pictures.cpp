#include "modules/panels/search_pictures.h"

#include <algorithm>
#include <cwchar>
#include <memory>
#include <numbers>
#include <vector>

#include "blocks/block_preview.h"
#include "database/open_objects.h"
#include "database/symbol_records.h"
#include "database/symbol_search.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "gi/ZrGiGeometry.h"
#include "gi/ZrGiWorldDraw.h"

namespace
{
using Objects = std::vector<std::unique_ptr<ZrDbEntity>>;

// Styles for one kind of dimension have its number behind a dollar sign.
enum Family : int { Linear = 0, Angular = 2, Diameter = 3, Radius = 4, Ordinate = 6, All = 7 };

Family familyOf(const ZrString& style)
{
    const std::size_t mark = style.rfind(L'$');
    return mark == ZrString::npos ? All
                                  : static_cast<Family>(std::wcstol(style.c_str() + mark + 1, nullptr, 10));
}

// A plate with a round corner and a hole, and what can be measured of it. Letters have the usual size beside
// it, however large the style makes them.
class Sample
{
public:
    explicit Sample(double size) : m_size(size)
    {
        const ZrGePoint2d corners[] = {{0.5, 1.3045},  {0.5, 2.5}, {1.5159, 2.5}, {1.5159, 2.25},
                                       {2.4896, 2.25}, {3.5, 0.5}, {1.3045, 0.5}};
        for (std::size_t i = 1; i < std::size(corners); ++i)
            add<ZrDbLine>(at(corners[i - 1]), at(corners[i]));
        add<ZrDbArc>(hole(), 0.8045 * size, std::numbers::pi, 1.5 * std::numbers::pi);
        add<ZrDbCircle>(hole(), ZrGeVector3d::kZAxis, 0.5 * size);
        for (const auto& each : objects)
            each->setColorIndex(brown);
    }

    void measure(Family family)
    {
        const auto wants = [=](Family kind, bool isInAll) {
            return family == kind || (family == All && isInAll);
        };
        if (wants(Linear, true))
            measureLengths();
        if (wants(Angular, true)) {
            auto& angle = add<ZrDb2LineAngularDimension>();
            angle.setXLine1Start(at({2.4896, 2.25}));
            angle.setXLine1End(at({3.5, 0.5}));
            angle.setXLine2Start(at({3.5, 0.5}));
            angle.setXLine2End(at({1.3045, 0.5}));
            angle.setArcPoint(at({2.5122, 1.3288}));
        }
        if (wants(Diameter, false)) {
            auto& diameter = add<ZrDbDiametricDimension>();
            diameter.setChordPoint(at({1.6752, 0.9689}));
            diameter.setFarChordPoint(at({0.9338, 1.6401}));
        }
        if (wants(Radius, true)) {
            auto& radius = add<ZrDbRadialDimension>();
            radius.setCenter(hole());
            radius.setChordPoint(at({0.8088, 0.6708}));
        }
        if (wants(Ordinate, false)) {
            measureOrdinate(false, {2.6, 1.0});
            measureOrdinate(true, {1.3045, 2.65});
        }
    }

    Objects objects;

private:
    static constexpr short brown = 42;

    template <class Kind, class... Arguments> Kind& add(const Arguments&... arguments)
    {
        auto made = std::make_unique<Kind>(arguments...);
        Kind& object = *made;
        objects.push_back(std::move(made));
        return object;
    }
    ZrGePoint3d at(const ZrGePoint2d& place) const { return {place.x * m_size, place.y * m_size, 0}; }
    ZrGePoint3d hole() const { return at({1.3045, 1.3045}); }

    void measureLengths()
    {
        const auto place = [this](ZrDbLinearDimension& length, const ZrGePoint2d& from, const ZrGePoint2d& to,
                                  const ZrGePoint2d& line) {
            length.setXLine1Point(at(from));
            length.setXLine2Point(at(to));
            length.setDimLinePoint(at(line));
        };
        place(add<ZrDbAlignedDimension>(), {3.5, 0.5}, {2.4896, 2.25}, {4.0902, 0.8407});
        auto& height = add<ZrDbRotatedDimension>();
        height.setRotation(std::numbers::pi / 2);
        place(height, {0.5, 1.3045}, {0.5, 2.5}, {0, 2});
        place(add<ZrDbRotatedDimension>(), {0.5, 2.5}, {1.5159, 2.5}, {0.5, 3});
    }
    void measureOrdinate(bool isAlongX, const ZrGePoint2d& end)
    {
        auto& ordinate = add<ZrDbOrdinateDimension>();
        ordinate.setOrigin(at({0.5, 2.5}));
        ordinate.setDefiningPoint(hole());
        ordinate.setLeaderEndPoint(at(end));
        ordinate.useXAxis(isAlongX);
    }

    const double m_size;
};

// How large its letters are against those that the sample was drawn for.
double sizeOf(const ZrDbDimStyleTableRecord& style)
{
    constexpr double usualLetters = 0.18, roomForTolerances = 1.75;
    const ZrDbHeader& values = style.values();
    const double scale = values.dimscale() > 0 ? values.dimscale() : 1;
    const ZrDbObjectPointer<ZrDbTextStyleTableRecord> letters(values.dimtxsty());
    const double height = letters && letters->textSize() > 0 ? letters->textSize() : values.dimtxt();
    return height / usualLetters * scale * (values.dimtol() ? roomForTolerances : 1);
}
} // namespace

Zorv::ErrorStatus getBlockTableRecordThumbnail(const ZrDbBlockTableRecord* block, Imvel::Image& picture)
{
    constexpr int width = 190, height = 120;
    if (!block)
        return Zorv::eBadArgument;
    picture = pictureOfBlock(block->objectId(), width, height);
    return picture.isEmpty() ? Zorv::eNoExtents : Zorv::eOk;
}

Zorv::ErrorStatus getDimStyleThumbnail(const ZrDbDimStyleTableRecord* style, Imvel::Image& picture)
{
    constexpr int width = 190, height = 155;
    if (!style || !style->database())
        return Zorv::eBadArgument;
    Sample sample(sizeOf(*style));
    sample.measure(familyOf(style->getName()));
    ZrDbExtents extents;
    for (const auto& each : sample.objects) {
        if (auto* const dimension = ZrDbDimension::cast(each.get()))
            dimension->setDimensionStyle(style->objectId());
        ZrDbExtents own;
        if (each->getGeomExtents(own) == Zorv::eOk)
            extents.grow(own);
    }
    const auto draw = [&](ZrGiWorldDraw& context) {
        for (const auto& each : sample.objects)
            context.geometry().draw(each.get());
    };
    picture = pictureOf(extents, draw, width, height);
    return picture.isEmpty() ? Zorv::eNoExtents : Zorv::eOk;
}
