// Fields that exchange files have just as drawings do: one group each.
#include <bit>
#include <cmath>
#include <utility>

#include "database/exchange/fields.h"
#include "database/held_fields.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpEntity.h"

namespace zr
{
namespace
{

template <class T>
constexpr bool isCount = std::is_same_v<T, std::uint8_t> || std::is_same_v<T, std::uint64_t>;

constexpr int colour = 62; // the next ones are an object's further colours

// The second pass of writing: each field that has a group number of its own goes straight to the
// writer. Fields packed as bits and the extrusion are passed over here, because FrontFields has
// dealt with them already.
class WrittenFields : public FieldsOneByOne<WrittenFields>
{
public:
    explicit WrittenFields(FieldWriter& f) : FieldsOneByOne(nullptr, false), m_f(f) {}

    template <class T> void one(const FieldMark& mark, const T& value)
    {
        // A field without a group isn't exchanged, and one with bits is already part of a shared
        // number. A rare one is written only if it differs from its type's default, such as 0 or
        // false, unless the writer wants usual values too.
        if (!mark.group || mark.bits || (mark.isRare && !m_f.writesUsualValues && value == T()))
            return;
        if constexpr (std::is_same_v<T, double>)
            isAngle(mark) ? m_f.putAngle(mark.group, value) : m_f.put(mark.group, value);
        else if constexpr (std::is_same_v<T, ZrGePoint3d>)
            m_f.put(mark.group, mark.is == Is::PlaceOnFlat ? inPlane(m_f, value) : value);
        else
            m_f.put(mark.group, value);
    }
    // The distance from 62 tells which of the object's colours this is: group 62 gives 0, group 63
    // gives 1.
    void one(const FieldMark& mark, const ZrCmColor& value)
    {
        if (mark.group)
            writeColor(m_f.out, value, mark.group - colour);
    }
    // The group is repeated for each id, in the order of the array, so an empty array leaves no
    // trace.
    void one(const FieldMark& mark, const ZrDbObjectIdArray& value)
    {
        for (const ZrDbObjectId id : value)
            if (mark.group)
                m_f.put(mark.group, id);
    }
    void one(const FieldMark&, const ZrDbExtrusion&) {} // stands in front

    void part(const ZrRxClass* aClass) override
    {
        if (m_f.out.names())
            m_f.begin(aClass);
    }

    static bool isAngle(const FieldMark& mark) { return mark.is == Is::Angle || mark.is == Is::Direction; }

private:
    FieldWriter& m_f;
};

// What makes no sense is left as it was.
class ReadFields : public FieldsOneByOne<ReadFields>
{
public:
    explicit ReadFields(FieldReader& f) : FieldsOneByOne(nullptr, true), m_f(f) {}

    // The value is read into a local one and assigned only at the end, so that every early return
    // keeps what the object had.
    template <class T> void one(const FieldMark& mark, T& value)
    {
        T found{};
        if (!mark.group || !(mark.bits ? getBits(mark, found) : m_f.get(mark.group, found)))
            return;
        if constexpr (std::is_same_v<T, double>) {
            if (WrittenFields::isAngle(mark))
                found *= m_f.from.angleUnit;
            // Written as !(found > 0), so that zero and negative sizes are both refused.
            if (!std::isfinite(found) || (mark.is == Is::Size && !(found > 0)))
                return;
        }
        // A direction must have unit length, which can't be made from a zero or endless vector.
        if constexpr (std::is_same_v<T, ZrGeVector3d>)
            if (mark.is == Is::Way) {
                if (found.isZeroLength() || !std::isfinite(found.length()))
                    return;
                found.normalize();
            }
        // Needs the plane that the front pass has read.
        if constexpr (std::is_same_v<T, ZrGePoint3d>)
            if (mark.is == Is::PlaceOnFlat)
                found = inWorld(m_f, found);
        value = found;
    }
    void one(const FieldMark& mark, ZrCmColor& value)
    {
        constexpr int trueColour = 420;
        const int further = mark.group - colour;
        // Either group is enough: for 63, further is 1, and 63 or 421 will do.
        if (mark.group && (m_f.from.find(colour + further) || m_f.from.find(trueColour + further)))
            value = readColor(m_f, value, further);
    }
    void one(const FieldMark& mark, ZrDbObjectIdArray& value)
    {
        if (!mark.group)
            return;
        // Unlike single values, the old ids go even if no such group follows. Handles that the
        // finder doesn't know are left out, so the array may become shorter than the list in the
        // file.
        value.clear();
        for (const Group& each : m_f.from.fields())
            if (ZrDbStub* const found = each.code == mark.group
                                            ? m_f.finder.byHandle(static_cast<std::uint64_t>(each.integer))
                                            : nullptr)
                value.append(found);
    }
    void one(const FieldMark&, ZrDbExtrusion&) {}

private:
    template <class T> bool getBits(const FieldMark& mark, T& found) const
    {
        int all = 0;
        if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, int>)
            if (m_f.get(mark.group, all)) {
                // With bits 12 and a number 13, 13 & 12 is 12, and shifted by two places it gives
                // 3. Opposite then flips the lowest bit, so a flag that is set reads as false.
                const int number = (all & mark.bits) >> std::countr_zero(static_cast<unsigned>(mark.bits));
                found = static_cast<T>(number ^ (mark.is == Is::Opposite ? 1 : 0));
                return true;
            }
        return false;
    }

    FieldReader& m_f;
};

// What comes first: the plane and the thickness of a flat entity, in which its points are told, and numbers
// whose bits are several fields.
template <class F> class FrontFields : public FieldsOneByOne<FrontFields<F>>
{
public:
    explicit FrontFields(F& f) : FieldsOneByOne<FrontFields>(nullptr, F::reads), m_f(f) {}

    template <class T> void one(const FieldMark& mark, const T& value)
    {
        // Only writing has to collect bits before the number can go out; when reading, ReadFields
        // picks each field from the number by itself.
        if constexpr (!F::reads && (std::is_same_v<T, bool> || std::is_same_v<T, int>)) {
            const int number = static_cast<int>(value) ^ (mark.is == Is::Opposite ? 1 : 0);
            if (mark.bits)
                m_f.bits[mark.group] |=
                    number << std::countr_zero(static_cast<unsigned>(mark.bits)) & mark.bits;
        }
    }
    void one(const FieldMark& mark, ZrDbExtrusion& value)
    {
        // Lends the extrusion the getters and setters that plane and field call. Both halves are
        // set together, so each setter passes the other half on unchanged.
        struct Front {
            ZrDbExtrusion& of;
            const ZrGeVector3d& normal() const { return of.normal(); }
            void setNormal(const ZrGeVector3d& normal) { of.set(normal.normal(), of.thickness()); }
            double thickness() const { return of.thickness(); }
            void setThickness(double thickness)
            {
                if (std::isfinite(thickness))
                    of.set(of.normal(), thickness);
            }
        } front{value};
        plane(m_f, front, &Front::normal, &Front::setNormal);
        if (mark.group)
            field(m_f, mark.group, front, &Front::thickness, &Front::setThickness, 0.0);
    }

private:
    F& m_f;
};

} // namespace

// Runs tell twice, so it must name the same fields each time and change nothing in between.
void tellFields(FieldWriter& f, const std::function<void(Fields&)>& tell)
{
    FrontFields front(f);
    tell(front);
    // Taking the numbers out leaves the map empty for the next object, whose bits would otherwise
    // be mixed with these. A number is written even if all its bits are zero.
    for (const auto& [group, bits] : std::exchange(f.bits, {}))
        f.put(group, bits);
    WrittenFields fields(f);
    tell(fields);
}

void tellFields(FieldReader& f, const std::function<void(Fields&)>& tell)
{
    // The front goes first wherever its groups stand in the object, since points on a flat entity
    // can be turned into world coordinates only once its normal is known.
    FrontFields front(f);
    tell(front);
    ReadFields fields(f);
    tell(fields);
}

void fields(FieldWriter& f, ZrDbObject& object)
{
    tellFields(f, [&](Fields& fields) { object.imp()->fields(fields); });
}

// The same description in the object's fields serves reading and writing, so a field added there
// takes part in both.
void fields(FieldReader& f, ZrDbObject& object)
{
    tellFields(f, [&](Fields& fields) { object.imp()->fields(fields); });
}

} // namespace zr
