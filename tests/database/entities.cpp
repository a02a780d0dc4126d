// What every kind of entity must stand: undo, copies, transforms, files; and what every curve must answer.
#include <cmath>
#include <filesystem>
#include <functional>

#include "database/drawing_files.h"
#include "database/file/object_filer.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDwgFileHandle.h"
#include "drawing.h"
#include "geometry/curves3d.h"

namespace
{

const ZrGeVector3d tilted(1, -2, 2);

ZrDbPolyline* polyline(bool closed, const ZrGeVector3d& normal)
{
    auto* const made = new ZrDbPolyline;
    made->setNormal(normal);
    made->setElevation(3);
    const double bulges[] = {0, 0.5, -0.3, 0};
    const ZrGePoint2d points[] = {{0, 0}, {10, 0}, {12, 6}, {1, 7}};
    for (unsigned i = 0; i < 4; ++i)
        made->addVertexAt(i, points[i], bulges[i]);
    made->setClosed(closed);
    return made;
}

template <class Entity> Entity* thick(Entity* entity)
{
    entity->setThickness(2.5);
    return entity;
}

struct Kind {
    const char* name;
    std::function<ZrDbEntity*()> make;
};

const Kind kinds[] = {
    {"line",
     [] {
         return thick(new ZrDbLine({1, 2, 3}, {4, 6, 3}));
     }},
    {"point",
     [] {
         return new ZrDbPoint({1, 2, 3});
     }},
    {"circle",
     [] {
         return new ZrDbCircle({5, 5, 1}, tilted, 3);
     }},
    {"arc",
     [] {
         return thick(new ZrDbArc({5, 5, 1}, tilted, 3, 5.5, 1.2));
     }},
    {"flat arc",
     [] {
         return new ZrDbArc({5, 5, 0}, 3, 0.3, 4);
     }},
    {"open polyline", [] { return polyline(false, ZrGeVector3d::kZAxis); }},
    {"closed polyline", [] { return thick(polyline(true, tilted)); }},
};

ZrGeMatrix3d moved()
{
    return ZrGeMatrix3d::translation({100, -20, 7}) * ZrGeMatrix3d::rotation(0.7, {1, 1, 3}) *
           ZrGeMatrix3d::scaling(2);
}

std::string dataOf(const ZrDbObject& object, ZrDbDatabase& drawing)
{
    zr::ObjectFiler filer(*drawing.imp());
    filer.beginWriting();
    object.dwgOutFields(&filer);
    return {reinterpret_cast<const char*>(filer.data()), filer.size()};
}

class Entities : public Drawing
{
protected:
    std::string dataOf(ZrDbObjectId id)
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        return entity ? ::dataOf(*entity, database) : "can't be opened";
    }
};

ZrGePoint3d pointOf(const ZrDbCurve& curve, double place) // from 0 to 1
{
    double start = 0, end = 0;
    ZrGePoint3d point;
    curve.paramRange(start, end);
    EXPECT_EQ(curve.pointAt(start + (end - start) * place, point), Zorv::eOk);
    return point;
}

double lengthOf(const ZrDbCurve& curve)
{
    double start = 0, end = 0, length = -1;
    curve.paramRange(start, end);
    EXPECT_EQ(curve.lengthAt(end, length), Zorv::eOk);
    return length;
}

} // namespace

TEST_F(Entities, ComeBackFromUndoCopiesAndFiles)
{
    std::string folder = "/tmp/zorv-entities-XXXXXX";
    folder = mkdtemp(folder.data());
    std::vector<ZrDbObjectId> ids;
    for (const Kind& kind : kinds) {
        SCOPED_TRACE(kind.name);
        ZrDbEntity* const entity = kind.make();
        entity->setColorIndex(3);
        ASSERT_EQ(zrdbPostToDb(entity, &database, true, &ids.emplace_back()), Zorv::eOk);
        const std::string before = dataOf(ids.back());

        undo.writeBoundary(8);
        {
            const ZrDbObjectPointer<ZrDbEntity> open(ids.back(), ZrDb::kForWrite);
            const std::unique_ptr<ZrRxObject> copy(open->clone());
            EXPECT_EQ(::dataOf(*ZrDbObject::cast(copy.get()), database), before);
            EXPECT_EQ(open->transformBy(moved()), Zorv::eOk);
        }
        undo.writeBoundary(16, L"MOVE");
        const std::string after = dataOf(ids.back());
        EXPECT_NE(after, before);
        undo.undoCommand(1);
        EXPECT_EQ(dataOf(ids.back()), before);
        undo.redoCommand(1);
        EXPECT_EQ(dataOf(ids.back()), after);
    }

    const ZrString path = zr::fromUtf8(folder + "/all.dwg");
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto file = DwgFileInt::openForWrite(path, zrdbCurrentDwgVersion, status);
    ASSERT_EQ(status, Zorv::eOk);
    ASSERT_EQ(zrdbSaveAsDwg(&database, *file), Zorv::eOk);
    ASSERT_EQ(file->close(), Zorv::eOk);
    ZrDbDatabase* read = nullptr;
    if (const auto handle = ZrDwgFileHandle::open(path, 0, status))
        status = zrdbReadDrawing(read, *handle);
    ASSERT_EQ(status, Zorv::eOk);
    const std::unique_ptr<ZrDbDatabase> again(read);
    for (const ZrDbObjectId id : ids) {
        ZrDbObjectId same;
        ASSERT_EQ(again->getZrDbObjectId(same, false, id.handle()), Zorv::eOk);
        const ZrDbObjectPointer<ZrDbEntity> entity(same);
        ASSERT_EQ(entity.openStatus(), Zorv::eOk);
        EXPECT_EQ(::dataOf(*entity, *again), dataOf(id)) << zr::toUtf8(entity->isA()->name());
    }
    again->closeInput(true);
    std::filesystem::remove_all(folder);
}

TEST_F(Entities, FollowTransforms)
{
    const ZrGeMatrix3d matrices[] = {moved(), ZrGeMatrix3d::mirroring(ZrGePlane({1, 0, 0}, {1, 0.5, 0})),
                                     ZrGeMatrix3d::mirroring(ZrGePlane({0, 0, 1}, {0, 0, 1}))};
    for (const Kind& kind : kinds)
        for (const ZrGeMatrix3d& matrix : matrices) {
            SCOPED_TRACE(kind.name);
            const std::unique_ptr<ZrDbEntity> entity(kind.make());
            ZrDbEntity* made = nullptr;
            ASSERT_EQ(entity->getTransformedCopy(matrix, made), Zorv::eOk);
            const std::unique_ptr<ZrDbEntity> copy(made);
            ZrDbExtents box, copyBox;
            if (entity->getGeomExtents(box) == Zorv::eOk && copy->getGeomExtents(copyBox) == Zorv::eOk) {
                box.transformBy(matrix); // larger than the copy's own where it turns
                copyBox.grow(box);
                EXPECT_LT(copyBox.minPoint().distanceTo(box.minPoint()), 1e-9);
                EXPECT_LT(copyBox.maxPoint().distanceTo(box.maxPoint()), 1e-9);
            }
            const auto* const curve = ZrDbCurve::cast(entity.get());
            for (double place = 0; curve && place <= 1; place += 0.125) {
                const ZrGePoint3d expected = matrix * pointOf(*curve, place);
                ZrGePoint3d closest;
                ZrDbCurve::cast(made)->getClosestPointTo(expected, closest);
                EXPECT_LT(closest.distanceTo(expected), 1e-9) << place;
            }
        }
}

TEST_F(Entities, CurvesAgreeWithThemselves)
{
    for (const Kind& kind : kinds) {
        SCOPED_TRACE(kind.name);
        const std::unique_ptr<ZrDbEntity> entity(kind.make());
        const auto* const curve = ZrDbCurve::cast(entity.get());
        double start = 0, end = 0;
        if (!curve || curve->paramRange(start, end) != Zorv::eOk)
            continue;
        for (const double place : {0.21, 0.5, 0.83}) {
            const double param = start + (end - start) * place;
            double found = 0, length = 0;
            EXPECT_EQ(curve->getParamAtPoint(pointOf(*curve, place), found), Zorv::eOk);
            EXPECT_NEAR(found, param, 1e-9);
            EXPECT_EQ(curve->lengthAt(param, length), Zorv::eOk);
            EXPECT_EQ(curve->paramAtLength(length, found), Zorv::eOk);
            EXPECT_NEAR(found, param, 1e-9);
        }

        // Cut, the pieces follow one another and are as long as the whole.
        ZrArray<void*> pieces;
        ASSERT_EQ(curve->cutAt({start + (end - start) * 0.3, start + (end - start) * 0.8}, pieces),
                  Zorv::eOk);
        EXPECT_EQ(pieces.length(), curve->isClosed() ? 2 : 3);
        double sum = 0;
        ZrGePoint3d at = curve->isClosed() ? pointOf(*curve, 0.3) : pointOf(*curve, 0);
        for (void* const pointer : pieces) {
            const std::unique_ptr<ZrDbCurve> piece(static_cast<ZrDbCurve*>(pointer));
            EXPECT_FALSE(piece->isClosed());
            EXPECT_LT(pointOf(*piece, 0).distanceTo(at), 1e-9);
            at = pointOf(*piece, 1);
            sum += lengthOf(*piece);
        }
        EXPECT_NEAR(sum, lengthOf(*curve), 1e-9);
    }
}

TEST_F(Entities, CrossEachOther)
{
    const ZrDbLine line({-10, 1, 0}, {30, 1, 0}), shortLine({5, -20, 0}, {5, -10, 0});
    const ZrDbCircle circle({5, 0, 0}, ZrGeVector3d::kZAxis, 5);
    const ZrDbArc arc({5, 0, 0}, 5, 0, 1);
    const std::unique_ptr<ZrDbPolyline> chain(polyline(false, ZrGeVector3d::kZAxis));
    chain->setElevation(0);
    const struct {
        const ZrDbEntity &first, &second;
        ZrDb::Intersect kind;
        int count;
    } cases[] = {
        {line, circle, ZrDb::kExtendNone, 2},        {circle, line, ZrDb::kExtendNone, 2},
        {line, arc, ZrDb::kExtendNone, 1},           {line, arc, ZrDb::kExtendSecond, 2},
        {shortLine, circle, ZrDb::kExtendNone, 0},   {shortLine, circle, ZrDb::kExtendFirst, 2},
        {shortLine, circle, ZrDb::kExtendSecond, 0}, {line, *chain, ZrDb::kExtendNone, 1},
        {*chain, line, ZrDb::kExtendNone, 1},        {shortLine, *chain, ZrDb::kExtendFirst, 2},
    };
    for (const auto& test : cases) {
        ZrArray<ZrGePoint3d> points;
        EXPECT_EQ(test.first.intersectWith(&test.second, test.kind, points), Zorv::eOk);
        EXPECT_EQ(points.length(), test.count) << &test - cases;
    }
}

TEST_F(Entities, GripsReshapeArcsAndPolylines)
{
    ZrDbArc arc({0, 0, 0}, 1, 0, M_PI / 2);
    EXPECT_EQ(arc.moveGripPointsAt({1}, {-1, -1, 0}), Zorv::eOk); // the end goes from (0, 1) to (-1, 0)
    EXPECT_LT(arc.center().distanceTo({}), 1e-12);
    EXPECT_NEAR(arc.totalAngle(), M_PI, 1e-12);

    const std::unique_ptr<ZrDbPolyline> chain(polyline(true, ZrGeVector3d::kZAxis));
    ZrArray<ZrGePoint3d> before, after;
    ZrArray<int> unused;
    chain->getGripPoints(before, unused, unused);
    for (int i = 0; i < before.length(); ++i) { // the grip itself goes where it is dragged
        EXPECT_EQ(chain->moveGripPointsAt({i}, {0.25, -0.5, 0}), Zorv::eOk);
        after.clear();
        chain->getGripPoints(after, unused, unused);
        const ZrGeVector3d step = after[i] - before[i];
        EXPECT_TRUE(i < 4 || chain->segType(static_cast<unsigned>(i) - 4) == ZrDbPolyline::kCurved ||
                    step.isEqualTo({0.25, -0.5, 0}))
            << i;
        before = after;
    }
}
