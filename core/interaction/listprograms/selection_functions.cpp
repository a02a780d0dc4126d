/*
 * Lets list programs make, change and read selection sets, and the sets that are gripped or picked
 * beforehand. A function checks its arguments, passes names or lists to a zredSS request, and
 * turns the result into a value; a wrong kind of argument is a failure, while a request that finds
 * nothing or is refused mostly gives nil. SSGET first sorts its loose arguments with Selection. It
 * and SSADD share ol_errno with the requests, and clear it beforehand to recognise a lack of free
 * sets.
 */
#include "lisp/message_names.h"
#include "listprograms/list_program.h"
#include "listprograms/list_values.h"
#include "listprograms/message_names.h"
#include "listprograms/private/refusals.h"
#include "scripting/selection_request.h"
#include "scripting/selection_sets.h"
#include "throat/list_errors.h"

namespace zr::lisp
{
namespace
{
Value setOf(const zds_name& name)
{
    return valueOf(name, RTPICKS);
}

// In this order, each of them optional: how, one or two points or a list of them, a filter. With ":$" two
// texts stand in place of points: what is asked while objects are added, and while they are taken out.
struct Selection {
    const wchar_t* mode = nullptr;
    const wchar_t* prompts[2] = {};
    double points[2][3] = {};
    int pointCount = 0;
    ValueList path, filter;
    // Becomes false at the first argument that doesn't fit and stays so, since later results are
    // only combined with it by &=.
    bool isRight = true;

    explicit Selection(Arguments arguments)
    {
        for (const Value& each : arguments)
            take(each);
        // Can be judged only after all arguments are taken. With $ in the mode, points and lists
        // of points are refused; without it, prompts are.
        const bool takesPrompts = mode && ZrString(mode).find(L'$') != ZrString::npos;
        isRight &= takesPrompts ? pointCount == 0 && !path : !prompts[0];
    }

    // Tells arguments apart by their form, so the order of the tests matters. Text is the mode,
    // and a later text replaces an earlier one. Then come single points, a list that starts with
    // two texts, a list that starts with a point, and last the filter. So ((0 0) (5 0) (5 5))
    // becomes a path, while ((0 . "LINE")) reaches the filter. A third single point finds no room
    // and falls through to the later tests.
    void take(const Value& value)
    {
        if (value.isNil())
            return;
        if (value.isText())
            mode = value.text();
        else if (pointCount < 2 && takePoint(value, points[pointCount]))
            ++pointCount;
        else if (value.first().isText() && value.rest().first().isText()) {
            prompts[0] = value.first().text();
            prompts[1] = value.rest().first().text();
        } else if (double ignored[3]; takePoint(value.first(), ignored))
            isRight &= static_cast<bool>(path = typedPoints(value));
        else
            isRight &= static_cast<bool>(filter = typedGroups(value));
    }

    static ValueList typedPoints(const Value& points)
    {
        ValueListBuilder list;
        // The coordinates are written straight into the new item. One element that isn't a point
        // spoils the whole list, and the null it gives makes the selection wrong.
        for (const Value& each : Items(points))
            if (!takePoint(each, list.add(RT3DPOINT).pointValue))
                return nullptr;
        return list.take();
    }

    // The request takes prompts, a list or a point through the same untyped pointer, and the mode
    // says how to read it. Prompts go before a path, and a path before single points.
    const void* first() const
    {
        if (prompts[0])
            return prompts;
        return path ? static_cast<const void*>(path.get()) : pointCount > 0 ? points[0] : nullptr;
    }
    const void* second() const { return pointCount > 1 ? points[1] : nullptr; }
};

// It looks as if nothing had been found.
bool isOutOfSets()
{
    return ol_errno == static_cast<short>(ListError::TooManySets);
}

Value get(Interpreter& interpreter, Arguments arguments)
{
    const Selection wanted(arguments);
    if (!wanted.isRight)
        return interpreter.fail(Message::UseOfSsget);
    zds_name set{};
    // Cleared so that a number left by an earlier request isn't taken for the result of this one.
    ol_errno = 0;
    const int status = zredSSGet(wanted.mode, wanted.first(), wanted.second(), wanted.filter.get(), &set);
    // The user's cancelling stops the program and must be sorted out first; the tests below treat
    // all other statuses as a search without a result.
    if (status == ListStatus::Cancelled)
        return interpreter.stop();
    if (status != ListStatus::Normal && isOutOfSets())
        return interpreter.fail(Message::NoSetsLeft);
    if (status != ListStatus::Normal)
        tellRefusal(L"SSGET");
    return status == ListStatus::Normal ? setOf(set) : Value();
}

// Null, and the program is told: it isn't a set.
const zds_name* setAt(Interpreter& interpreter, const Value& value)
{
    const zds_name* const name = nameOf(value, RTPICKS);
    if (!name)
        interpreter.failOfKind(Message::ASelectionSet, value);
    return name;
}

// Without arguments it makes an empty set, with an object alone a new set that holds it. With
// both, the object joins the given set, and the program gets that same set back. An argument that
// is there must be of the right kind: nil doesn't count as left out.
Value add(Interpreter& interpreter, Arguments arguments)
{
    const zds_name* const object = arguments.empty() ? nullptr : nameOf(arguments[0], RTENAME);
    if (!object && !arguments.empty())
        return interpreter.failOfKind(Message::AnObject, arguments[0]);
    const zds_name* const set = arguments.size() == 2 ? setAt(interpreter, arguments[1]) : nullptr;
    if (arguments.size() == 2 && !set)
        return Value::failure();
    zds_name result{};
    ol_errno = 0;
    if (zredSSAdd(object, set, &result) != ListStatus::Normal)
        return isOutOfSets() ? interpreter.fail(Message::NoSetsLeft) : Value();
    return set ? arguments[1] : setOf(result);
}

// With an object and a set. One of them is the answer, unless the object was no member.
template <int (*ask)(const zds_name*, const zds_name*), std::size_t answer>
Value withMember(Interpreter& interpreter, Arguments arguments)
{
    const zds_name* const object = nameOf(arguments[0], RTENAME);
    const zds_name* const set = setAt(interpreter, arguments[1]);
    if (!object || !set)
        return object ? Value::failure() : interpreter.failOfKind(Message::AnObject, arguments[0]);
    // The index chooses what success returns: SSDEL uses 1 and gives the set, SSMEMB uses 0 and
    // gives the object.
    return ask(object, set) == ListStatus::Normal ? arguments[answer] : Value();
}

Value length(Interpreter& interpreter, Arguments arguments)
{
    int count = 0;
    const zds_name* const set = setAt(interpreter, arguments[0]);
    if (!set)
        return Value::failure();
    zredSSLength(set, &count);
    return count;
}

// The place loses its fraction, so 2.7 asks for the same member as 2. If the request has no member
// for it, the answer is nil.
Value member(Interpreter& interpreter, Arguments arguments)
{
    const zds_name* const set = setAt(interpreter, arguments[0]);
    if (!set)
        return Value::failure();
    if (!arguments[1].isNumber())
        return interpreter.failOfKind(Message::ANumber, arguments[1]);
    zds_name name{};
    return zredSSName(set, static_cast<int>(arguments[1].number()), &name) == ListStatus::Normal
               ? valueOf(name, RTENAME)
               : Value();
}

// How members were picked: for each a list of the way, its name and the points.
Value describe(Interpreter& interpreter, Arguments arguments)
{
    const zds_name* const set = setAt(interpreter, arguments[0]);
    if (!set)
        return Value::failure();
    // A second argument that isn't a number is ignored, and the request gets -1 in place of an
    // index, as if none had been given.
    const bool isOne = arguments.size() == 2 && arguments[1].isNumber();
    resbuf* list = nullptr;
    zredSSNameX(&list, set, isOne ? static_cast<int>(arguments[1].number()) : -1);
    const ValueList kept(list);
    const Value found = valueOf(list, interpreter);
    // A single description comes without an outer list, which shows in its first item not being a
    // pair. It is wrapped, so that programs can go through one or many alike; nil stays nil.
    return found.isNil() || found.first().isPair() ? found : Value(found, {});
}

// (with grips, picked), each of them a set or nil
Value pickedFirst(Interpreter& interpreter, Arguments)
{
    resbuf *gripped = nullptr, *picked = nullptr;
    if (zredSSGetFirst(&gripped, &picked) != ListStatus::Normal)
        return {};
    // Both lists are owned from here on, and are freed after their values have been copied into
    // the answer.
    const ValueList keptGripped(gripped), keptPicked(picked);
    ListBuilder sets;
    sets.add(valueOf(gripped, interpreter));
    sets.add(valueOf(picked, interpreter));
    return sets.take();
}

Value pickFirst(Interpreter& interpreter, Arguments arguments)
{
    const zds_name* sets[2] = {};
    // Nil leaves its pointer null, as does an argument left out. Both are checked before anything
    // changes, so a wrong second argument doesn't leave the first one applied.
    for (std::size_t i = 0; i < arguments.size(); ++i)
        if (!arguments[i].isNil() && !(sets[i] = setAt(interpreter, arguments[i])))
            return Value::failure();
    const auto& [gripped, picked] = sets;
    // Programs name the gripped set first, but the request takes the picked one first. The answer
    // is read back afterwards, and so shows what is in force now.
    return zredSSSetFirst(picked, gripped) == ListStatus::Normal ? pickedFirst(interpreter, {}) : Value();
}

constexpr BuiltIn all[] = {
    {L"SSGET", 0, 4, get},
    {L"SSADD", 0, 2, add},
    {L"SSDEL", 2, 2, withMember<zredSSDel, 1>},
    {L"SSMEMB", 2, 2, withMember<zredSSMemb, 0>},
    {L"SSLENGTH", 1, 1, length},
    {L"SSNAME", 2, 2, member},
    {L"SSNAMEX", 1, 2, describe},
    {L"SSGETFIRST", 0, 0, pickedFirst},
    {L"SSSETFIRST", 1, 2, pickFirst},
};
} // namespace

std::span<const BuiltIn> selectionFunctions()
{
    return all;
}
} // namespace zr::lisp
