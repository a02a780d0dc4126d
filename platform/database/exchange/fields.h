// What objects put into exchange files. Most fields say their group where the object holds them
// (held_fields.h). Where files have another form, a function template `fields` takes a FieldWriter or a
// FieldReader and names each field with its group, getter and setter.
#pragma once

#include <cmath>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <type_traits>

#include "database/exchange/groups.h"
#include "database/stub.h"
#include "database/symbol_kinds.h"
#include "database/ZrDbObject.h"
#include "geometry/matrices.h"
#include "gi/colour.h"

struct resbuf;
class ZrDbEntity;

namespace zr
{

class ComputedPictures;
class Fields;

inline constexpr int embeddedObjectCode = 101; // an object inside another begins

inline constexpr double degree = 0.017453292519943295769; // the unit of angles in files; lists have radians

// The groups of one object.
struct ObjectGroups {
    std::vector<Group> groups; // the first one is its type
    std::size_t body = 1;      // where its fields begin, after the handle and the owner
    std::size_t bodyEnd = 1;   // extended data follow
    std::uint64_t handle = 0, owner = 0, extensionDictionary = 0;
    std::vector<std::uint64_t> reactors;
    bool isBinary = false;
    double angleUnit = degree;
    bool hasSeenAngles = false; // of ellipses round hatches, as others see them from the centre
    bool isForOthers = false;   // with another program's names, whoever wrote it

    void findParts(); // all of the above, in `groups`

    std::string_view type() const { return groups.front().text; }
    const Group* find(int code) const; // not in an object inside of it, which stands behind the rest
    std::optional<ObjectGroups> embedded() const;
    bool isOurs() const; // of this program, which names its classes
    std::span<const Group> fields() const { return std::span(groups).subspan(body, bodyEnd - body); }
};

// Finds what groups refer to.
class ObjectFinder
{
public:
    virtual ~ObjectFinder() = default;
    virtual ZrDbStub* byHandle(std::uint64_t handle) = 0;                // also of an object that comes later
    virtual ZrDbStub* byName(SymbolKind kind, const ZrString& name) = 0; // made when it is missing
    virtual ZrDbStub* layer(std::string_view name) { return byName(SymbolKind::Layer, decoded(name)); }
    virtual ZrDbStub* usualTextStyle() { return byName(SymbolKind::TextStyle, L"Standard"); }
    virtual ZrDbDatabase* drawing() = 0;
};
std::unique_ptr<ObjectFinder> finderIn(ZrDbDatabase& drawing); // which is complete

class FieldWriter
{
public:
    static constexpr bool reads = false;

    explicit FieldWriter(GroupWriter& groups) : out(groups) {}

    template <class T> void put(int code, const T& value)
    {
        if constexpr (std::is_same_v<T, double>)
            out.real(code, value);
        else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
            out.integer(code, static_cast<std::int64_t>(value));
        else if constexpr (std::is_same_v<T, ZrString>)
            out.text(code, value);
        else if constexpr (std::is_same_v<T, ZrCmColor>)
            out.integer(code, value.getRGB());
        else if constexpr (std::is_same_v<T, ZrGeVector3d>)
            putDirection(code, value);
        else
            out.point(code, value);
    }
    void putDirection(int code, const ZrGeVector3d& way)
    {
        out.exact(code, way.x);
        out.exact(code + 10, way.y);
        out.exact(code + 20, way.z);
    }
    bool writes(ZrDbObjectId id) const;  // false for null and erased ones, and those that are left out
    void put(int code, ZrDbObjectId id); // nothing for these
    void putName(int code, ZrDbObjectId record);
    void putAngle(int code, double radians) { out.real(code, radians / angleUnit); }
    bool isList() const { return angleUnit != degree; }
    void
    begin(const ZrRxClass* part); // what follows is of that class: strict readers look for it there alone

    GroupWriter& out;
    const ComputedPictures* pictures = nullptr; // of a whole file
    std::set<const ZrDbStub*> leftOut;
    bool writesUsualValues = false; // also those that files leave out
    double angleUnit = degree;
    std::map<int, int> bits; // of groups that several fields share
    ZrGeMatrix3d toPlane;
    bool isTilted = false;
};

class FieldReader
{
public:
    static constexpr bool reads = true;

    FieldReader(const ObjectGroups& groups, ObjectFinder& objects) : from(groups), finder(objects) {}

    template <class T> bool get(int code, T& value) const
    {
        const Group* const group = from.find(code);
        if (!group)
            return false;
        if constexpr (std::is_same_v<T, double>)
            value = group->real;
        else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
            static_assert(
                requires { T{0}; }, "Files hold any number: the type has to be a declared one.");
            value = static_cast<T>(group->integer);
        } else if constexpr (std::is_same_v<T, ZrString>)
            value = decoded(group->text);
        else if constexpr (std::is_same_v<T, ZrDbObjectId>)
            value = finder.byHandle(static_cast<std::uint64_t>(group->integer));
        else if constexpr (std::is_same_v<T, ZrCmColor>)
            value.setRGB(static_cast<std::uint8_t>(group->integer >> 16),
                         static_cast<std::uint8_t>(group->integer >> 8),
                         static_cast<std::uint8_t>(group->integer));
        else {
            value.x = group->real;
            get(code + 10, value.y);
            constexpr int elevation = 38; // until release 10 flat objects had one for all their points
            if constexpr (!std::is_same_v<T, ZrGePoint2d>)
                if (!get(code + 20, value.z) && std::is_same_v<T, ZrGePoint3d>)
                    get(elevation, value.z);
        }
        return true;
    }
    ZrDbObjectId getName(int code, SymbolKind kind) const;
    template <class T> T valueOr(int code, T value) const
    {
        get(code, value);
        return value;
    }
    ZrDbObjectId textStyle() const // the usual one when it isn't named
    {
        const ZrDbObjectId named = getName(7, SymbolKind::TextStyle);
        return named.isNull() ? ZrDbObjectId(finder.usualTextStyle()) : named;
    }
    double angle(int code) const { return valueOr(code, 0.0) * from.angleUnit; } // 0 without one

    const ObjectGroups& from;
    ObjectFinder& finder;
    ZrGeMatrix3d toWorld;
    bool isTilted = false;
};

template <class Object, class Get>
using FieldOf = std::remove_cvref_t<decltype((std::declval<Object&>().*std::declval<Get>())())>;

template <class F, class Object, class Get, class Set>
void field(F& f, int code, Object& object, Get get, Set set)
{
    if constexpr (F::reads) {
        FieldOf<Object, Get> value{};
        if (f.get(code, value))
            (object.*set)(value);
    } else {
        f.put(code, (object.*get)());
    }
}

// One that files leave out when it has its usual value.
template <class F, class Object, class Get, class Set, class T>
void field(F& f, int code, Object& object, Get get, Set set, const T& usual)
{
    if constexpr (!F::reads)
        if (!f.writesUsualValues && (object.*get)() == usual)
            return;
    field(f, code, object, get, set);
}

template <class F, class Object, class Get, class Set>
void angle(F& f, int code, Object& object, Get get, Set set)
{
    if constexpr (F::reads) {
        double value = 0;
        if (f.get(code, value))
            (object.*set)(value * f.from.angleUnit);
    } else {
        f.putAngle(code, (object.*get)());
    }
}

// Flat entities have their points in the coordinates of their plane, whose normal must be known first.
template <class F, class Object, class Get, class Set> void plane(F& f, Object& object, Get get, Set set)
{
    ZrGeVector3d normal = ZrGeVector3d::kZAxis;
    if constexpr (F::reads) {
        if (f.get(210, normal) && !normal.isZeroLength()) {
            (object.*set)(normal);
            normal = (object.*get)();
            f.isTilted = normal != ZrGeVector3d::kZAxis;
            if (f.isTilted)
                f.toWorld = ZrGeMatrix3d::planeToWorld(normal);
        }
    } else {
        normal = (object.*get)();
        f.isTilted = normal != ZrGeVector3d::kZAxis;
        if (f.isTilted)
            f.toPlane = ZrGeMatrix3d::worldToPlane(normal);
        if (f.isTilted || f.writesUsualValues)
            f.put(210, normal);
    }
}

inline ZrGePoint3d inPlane(const FieldWriter& f, const ZrGePoint3d& p)
{
    return f.isTilted ? f.toPlane * p : p;
}
inline ZrGePoint3d inWorld(const FieldReader& f, const ZrGePoint3d& p)
{
    return f.isTilted ? f.toWorld * p : p;
}

template <class F, class Object, class Get, class Set>
void planePoint(F& f, int code, Object& object, Get get, Set set)
{
    if constexpr (F::reads) {
        ZrGePoint3d point;
        if (f.get(code, point))
            (object.*set)(inWorld(f, point));
    } else {
        f.put(code, inPlane(f, (object.*get)()));
    }
}

// All that an object holds and that has a group of its own: for classes without a function of their own.
void fields(FieldWriter& f, ZrDbObject& object);
void fields(FieldReader& f, ZrDbObject& object);
// Or only a part of it.
void tellFields(FieldWriter& f, const std::function<void(Fields&)>& tell);
void tellFields(FieldReader& f, const std::function<void(Fields&)>& tell);

// Values of one kind that have no code of their own take the next free one, in the order in which they come.
class FreeCodes
{
public:
    template <class T> int next()
    {
        if constexpr (std::is_same_v<T, double>)
            return take(m_real, {{40, 47}, {140, 149}, {460, 469}});
        else if constexpr (std::is_same_v<T, bool>)
            return take(m_bool, {{290, 299}, {70, 79}, {170, 179}, {270, 279}});
        else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>)
            return take(m_integer, {{90, 99}, {441, 459}});
        else if constexpr (std::is_same_v<T, ZrString>)
            return take(m_text, {{1, 1}, {3, 4}, {300, 309}});
        else if constexpr (std::is_same_v<T, ZrDbObjectId>)
            return take(m_id, {{331, 346}, {348, 359}});
        else if constexpr (std::is_same_v<T, ZrCmColor>)
            return take(m_colour, {{421, 429}});
        else
            return take(m_point, {{10, 18}, {110, 112}});
    }

private:
    struct Range {
        int first, last;
    };
    static int take(int& taken, std::initializer_list<Range> ranges)
    {
        int left = taken++;
        for (const Range range : ranges) {
            if (left <= range.last - range.first)
                return range.first + left;
            left -= range.last - range.first + 1;
        }
        return -1;
    }
    int m_real = 0, m_bool = 0, m_integer = 0, m_text = 0, m_id = 0, m_colour = 0, m_point = 0;
};

template <class F, class Object, class Get, class Set>
void field(F& f, FreeCodes& codes, Object& object, Get get, Set set)
{
    field(f, codes.next<FieldOf<Object, Get>>(), object, get, set);
}

// What classes of objects put into exchange files. Null: the class has no list, and is written as bytes.
struct ExchangeClass {
    const char* type; // group 0
    ZrRxClass* aClass;
    void (*write)(FieldWriter& writer, const ZrDbObject& object);
    void (*read)(FieldReader& reader, ZrDbObject& object);
    int version =
        0; // of the fields that are written here: newestFields(aClass), unless somebody has forgotten it
};
const ExchangeClass* findExchangeClass(const ZrRxClass* aClass);
const ExchangeClass* findExchangeClass(const ObjectGroups& groups); // by type and what else tells kinds apart
// Some programs leave it to the polyline to say of what kind its vertices are.
void suitVertex(ObjectGroups& vertex, const ZrDbEntity& polyline);
bool addExchangeClass(const ExchangeClass& added); // of another layer; true, so that a constant can add it
struct ExchangeTable {
    SymbolKind kind;
    ExchangeClass record; // its type is the name of the table, too
};
std::span<const ExchangeTable> exchangeTables();
int newestFields(
    const ZrRxClass* aClass); // versions of its fields and of those above it, added up; 0: the first

template <class Object> ExchangeClass exchangeClass(const char* type, int version = 0)
{
    return {type, Object::desc(),
            [](FieldWriter& f, const ZrDbObject& object) {
                fields(f,
                       const_cast<Object&>(static_cast<const Object&>(object))); // which only its getters see
            },
            [](FieldReader& f, ZrDbObject& object) { fields(f, static_cast<Object&>(object)); }, version};
}

// `further`: added to the codes, for an object's second colour.
void writeColor(GroupWriter& out, const ZrCmColor& color, int further = 0);
ZrCmColor readColor(const FieldReader& from, const ZrCmColor& usual, int further = 0);

// Of a curve's knots some are a trifle lower than those before them where others have rounded.
std::vector<double> inOrder(std::vector<double> knots);

// Lists of typed values with group codes.
void writeItem(GroupWriter& out, const resbuf& item);
void writeList(GroupWriter& out, const resbuf* list);
resbuf* readList(const ObjectGroups& from, std::span<const Group> groups,
                 ObjectFinder& finder); // the caller's
void appendBytes(const ObjectGroups& from, const Group& group, std::string& bytes);
std::string bytesOf(const ObjectGroups& from); // all of its groups 310

} // namespace zr
