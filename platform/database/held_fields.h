// What an object holds is told once, where its data are declared. Drawings, undo, copies, exchange files and
// LIST all walk there:
//   void fields(zr::Fields& f) override
//   {
//       ZrDbImpEntity::fields(f);
//       f({10, Message::ListedCenter}, center); // its group in exchange files, its name in LIST
//       f(40, radius);
//       if (f.since(ZrDbCircle::desc(), 2))     // with ZR_FIELD_VERSION(ZrDbCircle, 2)
//           f(90, centreMark);
//   }
// Drawings have them in this order: new ones come last, and none goes.
#pragma once

#include <cstdint>
#include <iterator>
#include <type_traits>
#include <utility>

#include "database/ZrDbDwgFiler.h"
#include "gi/colour.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbExtrusion;
class ZrDbImpObject;
class ZrRxClass;
class ZrString;
struct ZrDbStub;
struct ZrGePoint2d;
struct ZrGePoint3d;
struct ZrGeVector3d;

namespace zr
{

// What a value means. Angles are radians.
enum class Is : std::uint8_t {
    Plain,
    Angle,
    Direction,   // an angle in the entity's plane, from the X axis there
    Size,        // more than 0
    Way,         // a vector that is 1 long
    PlaceOnFlat, // exchange files tell the points of flat entities in their planes
    Opposite,    // on where exchange files say off
    Watched,     // ids: the object doesn't keep that one from being purged
    Owned
};

struct FieldMark {
    int group;          // in exchange files; 0: their own list of the class tells it, or nobody
    unsigned label = 0; // in LIST; 0: it isn't listed
    Is is = Is::Plain;
    bool isRare = false; // exchange files leave it out where it is zero, empty or off
    int bits = 0;        // it is these bits of the group's number; others are the rest
};

constexpr FieldMark watched(int group = 0)
{
    return {group, 0, Is::Watched};
}
constexpr FieldMark owned(int group = 0)
{
    return {group, 0, Is::Owned};
}
constexpr FieldMark rareAt(int group)
{
    return {group, 0, Is::Plain, true};
}
constexpr FieldMark angleAt(int group)
{
    return {group, 0, Is::Angle};
}
constexpr FieldMark bitsOf(int group, int bits)
{
    return {group, 0, Is::Plain, false, bits};
}
constexpr FieldMark noBitOf(int group, int bit) // which says the opposite
{
    return {group, 0, Is::Opposite, false, bit};
}

class Fields
{
public:
    virtual ~Fields() = default;

    template <class T> void operator()(const FieldMark& mark, T& value)
    {
        if constexpr (std::is_same_v<T, ZrDbStub*>) {
            ZrDbObjectId id(value);
            take(mark, id);
            value = id;
        } else if constexpr (std::is_enum_v<T> || std::is_same_v<T, short>) {
            int number = static_cast<int>(value);
            take(mark, number);
            value = static_cast<T>(number);
        } else if constexpr (std::is_same_v<T, float>) {
            double number = value;
            take(mark, number);
            value = static_cast<float>(number);
        } else if constexpr (std::is_same_v<T, ZrCmTransparency>) {
            std::uint64_t word = value.word();
            take(mark, word);
            value.setWord(static_cast<std::uint32_t>(word));
        } else if constexpr (std::is_same_v<T, ZrCmEntityColor>) {
            ZrCmColor colour(value);
            take(mark, colour);
            value = colour.entityColor();
        } else {
            take(mark, value);
        }
    }
    template <class T> void operator()(int group, T& value) { (*this)(FieldMark{group}, value); }
    // Numbers from 0 to 255 that take one byte.
    template <class T> void byte(const FieldMark& mark, T& value)
    {
        auto number = static_cast<std::uint8_t>(value);
        take(mark, number);
        value = static_cast<T>(number);
    }
    template <class T> void byte(int group, T& value) { byte(FieldMark{group}, value); }
    template <class T> void count(const FieldMark& mark, T& value) // never negative
    {
        auto number = static_cast<std::uint64_t>(value);
        take(mark, number);
        value = static_cast<T>(number);
    }
    template <class T> void count(int group, T& value) { count(FieldMark{group}, value); }

    // Numbers and points, one behind the other.
    template <class T> void packed(std::vector<T>& values)
    {
        if (!m_filer)
            return;
        std::uint64_t count = values.size();
        take({0}, count);
        if (!m_reads)
            return m_filer->writeBytes(values.data(), values.size() * sizeof(T));
        values.resize(enoughFor(count, sizeof(T)));
        m_filer->readAll(values);
    }
    // Bytes as they are, with their number.
    template <class Bytes> void bytes(Bytes& value)
    {
        auto size = static_cast<std::uint64_t>(std::end(value) - std::begin(value));
        if (!m_filer)
            return;
        take({0}, size);
        if (m_reads)
            value.resize(static_cast<int>(enoughFor(size, 1)));
        raw(value.data(), size);
    }
    // What writes and reads itself.
    template <class T> void whole(T& value)
    {
        if (m_filer)
            m_reads ? value.in(m_filer) : value.out(m_filer);
    }
    // What follows is of that class: strict readers of exchange files look for it there alone.
    virtual void part(const ZrRxClass*) {}
    void refuse(); // what was read makes no sense

    // Whether what a class or one above it has only since this version is there.
    bool since(const ZrRxClass* level, int version) const;
    // For what needs more than a walk. Null in exchange files and lists.
    ZrDbDwgFiler* filer() const { return m_filer; }
    bool reads() const { return m_reads; }
    // Lists stand in drawings; exchange files have one form or another for each.
    template <class List, class Each> void list(List& values, const Each& each)
    {
        if (!m_filer)
            return;
        auto count = static_cast<std::uint64_t>(std::end(values) - std::begin(values));
        take({0}, count);
        if (!m_reads) {
            for (auto& value : values)
                each(value);
            return;
        }
        for (values.clear(); count > 0 && isSound(); --count) {
            std::remove_cvref_t<decltype(*std::begin(values))> value{};
            each(value);
            if constexpr (requires { values.push_back(std::move(value)); })
                values.push_back(std::move(value));
            else
                values.append(std::move(value));
        }
    }

protected:
    Fields(ZrDbDwgFiler* filer, bool reads) : m_filer(filer), m_reads(reads) {}

private:
    virtual void take(const FieldMark& mark, bool& value) = 0;
    virtual void take(const FieldMark& mark, std::uint8_t& value) = 0;
    virtual void take(const FieldMark& mark, int& value) = 0;
    virtual void take(const FieldMark& mark, std::uint64_t& value) = 0;
    virtual void take(const FieldMark& mark, double& value) = 0;
    virtual void take(const FieldMark& mark, ZrString& value) = 0;
    virtual void take(const FieldMark& mark, ZrCmColor& value) = 0;
    virtual void take(const FieldMark& mark, ZrDbObjectId& value) = 0;
    virtual void take(const FieldMark& mark, ZrArray<ZrDbObjectId>& value) = 0; // a group for each
    virtual void take(const FieldMark& mark, ZrGePoint2d& value) = 0;
    virtual void take(const FieldMark& mark, ZrGePoint3d& value) = 0;
    virtual void take(const FieldMark& mark, ZrGeVector3d& value) = 0;
    virtual void take(const FieldMark& mark, ZrDbExtrusion& value) = 0;
    bool isSound() const;
    // 0, and an error, where the drawing has less than so many values of that size.
    std::uint64_t enoughFor(std::uint64_t count, std::size_t size);
    void raw(void* bytes, std::uint64_t size);

    ZrDbDwgFiler* m_filer;
    bool m_reads;
};

// One who walks: `Own` has a function template `one(const FieldMark&, value)` for all kinds of values.
template <class Own> class FieldsOneByOne : public Fields
{
protected:
    using Fields::Fields;

private:
    template <class T> void pass(const FieldMark& mark, T& value)
    {
        static_cast<Own&>(*this).one(mark, value);
    }
    void take(const FieldMark& mark, bool& value) override { pass(mark, value); }
    void take(const FieldMark& mark, std::uint8_t& value) override { pass(mark, value); }
    void take(const FieldMark& mark, int& value) override { pass(mark, value); }
    void take(const FieldMark& mark, std::uint64_t& value) override { pass(mark, value); }
    void take(const FieldMark& mark, double& value) override { pass(mark, value); }
    void take(const FieldMark& mark, ZrString& value) override { pass(mark, value); }
    void take(const FieldMark& mark, ZrCmColor& value) override { pass(mark, value); }
    void take(const FieldMark& mark, ZrDbObjectId& value) override { pass(mark, value); }
    void take(const FieldMark& mark, ZrArray<ZrDbObjectId>& value) override { pass(mark, value); }
    void take(const FieldMark& mark, ZrGePoint2d& value) override { pass(mark, value); }
    void take(const FieldMark& mark, ZrGePoint3d& value) override { pass(mark, value); }
    void take(const FieldMark& mark, ZrGeVector3d& value) override { pass(mark, value); }
    void take(const FieldMark& mark, ZrDbExtrusion& value) override { pass(mark, value); }
};

} // namespace zr
