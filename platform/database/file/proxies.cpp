/*
 * Stands in for objects whose class the program doesn't know, so that their data survives reading
 * and saving. The base class reads the fields it knows, and the remaining bytes are kept as they
 * are and written back behind those fields. Proxy entities have no geometry of their own here:
 * they draw and measure the picture that the drawing keeps under their handle. The functions at
 * the end count unknown objects by class and take proxy entities, or references that contain them,
 * out of a selection to be copied.
 */
#include "database/ZrDbProxyObject.h"

#include <algorithm>
#include <array>
#include <cwchar>
#include <set>
#include <vector>

#include "database/base/stub_store.h"
#include "database/clone/cloner.h"
#include "database/editor_hooks.h"
#include "database/exchange/handle_filer.h"
#include "database/file/source.h"
#include "database/host/texts.h"
#include "database/losses.h"
#include "database/message_names.h"
#include "database/open_objects.h"
#include "database/proxy_pictures.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "geometry/corners.h"
#include "gi/ZrGiWorldDraw.h"

ZR_RX_CLASS(ZrDbProxyObject, L"ZrDbObject", zrrxInstantiateClass<ZrDbProxyObject>)
ZR_FIELD_VERSION(ZrDbProxyObject, zr::ownHandleVersion)
ZR_RX_CLASS(ZrDbProxyEntity, L"ZrDbEntity", zrrxInstantiateClass<ZrDbProxyEntity>)

namespace
{

// The rest of the record, from where the known classes stop.
template <class Base> class Data : public Base
{
public:
    std::vector<unsigned char> bytes;

    // No length goes with the bytes, since read() takes all up to the end of the record. So they
    // have to be the last thing written.
    void write(ZrDbDwgFiler& filer) const { filer.writeBytes(bytes.data(), bytes.size()); }
    void read(ZrDbDwgFiler& filer)
    {
        // Whatever the base class hasn't read yet belongs to the unknown class, so this must come
        // after the base's own reading.
        bytes.resize(filer.bytesLeft());
        filer.readBytes(bytes.data(), bytes.size());
    }
};
using ObjectData = Data<ZrDbImpObject>;
using EntityData = Data<ZrDbImpEntity>;

} // namespace

// The casts of imp() in the two methods below rely on this being an ObjectData.
ZrDbProxyObject::ZrDbProxyObject() : ZrDbObject(new ObjectData) {}

void ZrDbProxyObject::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbObject::dwgOutFields(filer);
    static_cast<const ObjectData*>(imp())->write(*filer);
}

Zorv::ErrorStatus ZrDbProxyObject::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbObject::dwgInFields(filer);
    static_cast<ObjectData*>(imp())->read(*filer);
    // One status for both steps: the filer's, after the base's fields and the kept bytes.
    return filer->filerStatus();
}

ZrDbProxyEntity::ZrDbProxyEntity() : ZrDbEntity(new EntityData) {}

void ZrDbProxyEntity::dwgOutFields(ZrDbDwgFiler* filer) const
{
    ZrDbEntity::dwgOutFields(filer);
    static_cast<const EntityData*>(imp())->write(*filer);
}

Zorv::ErrorStatus ZrDbProxyEntity::dwgInFields(ZrDbDwgFiler* filer)
{
    ZrDbEntity::dwgInFields(filer);
    static_cast<EntityData*>(imp())->read(*filer);
    return filer->filerStatus();
}

namespace
{
// The reference leads into the drawing's kept pictures, or to a shared empty one if there is no
// drawing or no picture. Don't hold it across zrdbKeepPictures(), which replaces them.
const ZrDbKeptPicture& pictureOf(const ZrDbEntity& object)
{
    static const ZrDbKeptPicture none;
    const ZrDbDatabase* const drawing = object.database();
    if (!drawing)
        return none;
    const ZrDbKeptPictures& all = zrdbKeptPictures(*drawing);
    const auto found = all.find(static_cast<ZrDbStub*>(object.objectId())->handle);
    return found == all.end() ? none : found->second;
}

enum class Shows : int { Nothing, Picture, Box }; // PROXYSHOW

// The picture is the default if no editor is attached or it doesn't know the variable. Text that
// isn't a number gives 0, so nothing is shown.
Shows whatIsShown()
{
    ZrString value;
    const auto ask = zrdbEditorHooks().variableText;
    return ask && ask(L"PROXYSHOW", L"", value) ? static_cast<Shows>(std::wcstol(value, nullptr, 10))
                                                : Shows::Picture;
}

void drawBox(ZrGiGeometry& geometry, const ZrDbExtents& box)
{
    const std::array corners = zr::cornersOf(box.minPoint(), box.maxPoint());
    for (std::size_t i = 0; i < corners.size(); ++i)
        for (std::size_t j = i + 1; j < corners.size(); ++j) {
            const ZrGeVector3d way = corners[j] - corners[i];
            // Two corners share an edge if they differ in exactly one coordinate. The 8 corners of
            // a box make 28 pairs, and 12 of them are edges; diagonals differ in two or three.
            const bool isEdge = (way.x != 0) + (way.y != 0) + (way.z != 0) == 1;
            const ZrGePoint3d ends[] = {corners[i], corners[j]};
            if (isEdge)
                geometry.polyline(2, ends);
        }
}
} // namespace

// The name from the file's class list, or that of the proxy class if the file has none for this
// object.
ZrString ZrDbProxyEntity::originalClassName() const
{
    const ZrString name = zr::unknownClassOf(*this).name;
    return name.empty() ? ZrString(isA()->name()) : name;
}

bool ZrDbProxyEntity::subWorldDraw(ZrGiWorldDraw* draw)
{
    const Shows shown = whatIsShown();
    ZrDbExtents box;
    if (shown == Shows::Box && subGetGeomExtents(box) == Zorv::eOk)
        drawBox(draw->geometry(), box);
    // Box has been dealt with above, and a number outside the enumeration ends here as well and
    // draws nothing.
    if (shown != Shows::Picture)
        return true;
    ZrGiSubEntityTraits& traits = draw->subEntityTraits();
    for (const ZrDbKeptStroke& stroke : pictureOf(*this)) {
        const auto count = static_cast<unsigned>(stroke.points.size());
        // Colour and filling are set anew for each stroke, since they hold for what is drawn after
        // them.
        traits.setTrueColor(stroke.colour);
        traits.setFillType(stroke.isFilled ? kFilled : kNotFilled);
        stroke.isFilled ? draw->geometry().polygon(count, stroke.points.data())
                        : draw->geometry().polyline(count, stroke.points.data());
    }
    return true;
}

// Measures the same points that subWorldDraw() draws. Without a picture there is no box, which is
// an error to the caller rather than a box of size zero.
Zorv::ErrorStatus ZrDbProxyEntity::subGetGeomExtents(ZrDbExtents& extents) const
{
    extents = ZrDbExtents();
    for (const ZrDbKeptStroke& stroke : pictureOf(*this))
        for (const ZrGePoint3d& point : stroke.points)
            extents.grow(point);
    return extents.isValid() ? Zorv::eOk : Zorv::eNoExtents;
}

// Counts by class number first and then by name. Class number 0 stands for no class, so both loops
// begin at 1.
ZrDbZombieArray zrdbUnknownObjects(const ZrDbDatabase* drawing)
{
    ZrDbImpDatabase& database = *drawing->imp();
    const std::vector<zr::FileClass>& inFile = database.source().classes;
    std::vector<int> counts(inFile.size());
    // In this list only classes that the program doesn't know carry a name.
    const auto isUnknown = [&](std::size_t number) { return !inFile[number].name.empty(); };
    bool isAnyUnknown = false;
    for (std::size_t number = 1; number < inFile.size(); ++number)
        isAnyUnknown |= isUnknown(number);
    // Going through all stubs is the costly part, so a drawing without unknown classes skips it.
    if (isAnyUnknown)
        database.stubs().forEach([&](const ZrDbStub& stub) {
            // The number can lie beyond the classes of the file, so it is checked before it is
            // used as an index.
            if (stub.classIndex < counts.size() && !stub.isErased())
                ++counts[stub.classIndex];
        });
    ZrDbZombieArray found;
    for (std::size_t number = 1; number < inFile.size(); ++number) {
        if (!isUnknown(number) || !counts[number])
            continue;
        const ZrString& name = inFile[number].name; // several have it where their fields differ
        const auto known = std::ranges::find(found, name, &ZrDbUnknownObjects::className);
        // If classes 3 and 7 have the same name, with 2 and 5 objects, the first makes an entry of
        // 2 and the second raises it to 7.
        if (known == found.end())
            found.push_back({name, counts[number]});
        else
            known->count += counts[number];
    }
    return found;
}

// True for a proxy entity, and for copies that go elsewhere also for a reference whose block holds
// one at any depth. The set keeps blocks that refer to each other from going round for ever.
static bool isUnknown(ZrDbObjectId entity, ZrDbCopiesGo where, std::set<ZrDbObjectId>& known)
{
    if (entity.objectClass()->isDerivedFrom(ZrDbProxyEntity::desc()))
        return true;
    // For copies that stay in the drawing a null id is opened, so there is no reference, the block
    // is null, and only the entity itself counts.
    const ZrDbObjectPointer<ZrDbBlockReference> reference(where == ZrDbCopiesGo::Elsewhere ? entity
                                                                                           : ZrDbObjectId());
    const ZrDbObjectId block = reference ? reference->blockTableRecord() : ZrDbObjectId();
    // The caller has put the null id into the set, so a missing block ends here. A block met again
    // adds nothing: had it shown an unknown entity, the search would have stopped with true.
    return known.insert(block).second && std::ranges::any_of(zr::entitiesOf(block), [&](ZrDbObjectId each) {
               return isUnknown(each, where, known);
           });
}

void zrdbLeaveUnknown(ZrDbObjectIdArray& entities, ZrDbCopiesGo where)
{
    // The first entity's drawing stands for all of them. Without unknown objects there the blocks
    // needn't be searched.
    if (entities.isEmpty() || zrdbUnknownObjects(entities[0].database()).empty())
        return;
    ZrDbObjectIdArray rest;
    // Each entity gets a fresh set. With a common one, the second reference to a block with a
    // proxy would find the block already known and pass.
    for (const ZrDbObjectId id : entities)
        if (std::set<ZrDbObjectId> known{{}}; !isUnknown(id, where, known))
            rest.append(id);
    // From 5 entities with 3 in rest, the message tells of 2. If none stays behind, nobody is
    // told.
    if (const int left = entities.length() - rest.length())
        zrdbTellLoss(ZrString::format(zr::databaseText(Message::UnknownStayBehind), left));
    entities = rest;
}
