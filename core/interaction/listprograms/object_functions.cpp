// Objects of the drawing, records of its tables, and its dictionaries, as lists of groups.
#include "application/say.h"
#include "database/classic_names.h"
#include "documents/DocumentCommands.h"
#include "lisp/message_names.h"
#include "listprograms/list_program.h"
#include "listprograms/list_values.h"
#include "listprograms/message_names.h"
#include "listprograms/private/optional_arguments.h"
#include "listprograms/private/refusals.h"
#include "scripting/application_input.h"
#include "scripting/object_lists.h"
#include "selection/message_names.h"
#include "variables/asymb.h"

namespace zr::lisp
{
namespace
{
Value named(const zds_name& name)
{
    return valueOf(name, RTENAME);
}

// The name comes by reference on purpose: callers fill it in the same call expression that gives
// the status. A copy might be taken before that, since the order in which arguments are evaluated
// isn't fixed.
Value namedWhen(int status, const zds_name& name)
{
    return status == ListStatus::Normal ? named(name) : Value();
}

Value get(Interpreter& interpreter, Arguments arguments)
{
    const zds_name* const name = nameOf(arguments[0], RTENAME);
    if (!name)
        return interpreter.failOfKind(Message::AnObject, arguments[0]);
    // The number of arguments decides, not their values: with a second one, even nil, the call for
    // extended data is used. The list of names lives until that call has returned.
    const ValueList groups(arguments.size() == 2 ? zrdbEntGetX(name, typedTexts(arguments[1]).get())
                                                 : zrdbEntGet(name));
    return groupsOf(groups.get());
}

// The end of a block gives the name that the drawing has chosen for unnamed ones.
Value blockWhen(int status)
{
    ZrString name;
    // Keyword means that a name waits as input and has to be fetched. With any other status there
    // is nothing to fetch, and the answer is nil.
    if (status != ListStatus::Keyword)
        return {};
    zredGetInput(name);
    return name;
}

// Of hundreds the one that is wrong.
Value failOfGroups(Interpreter& interpreter, const Value& groups)
{
    // Runs only after typedGroups has refused the whole list. Each group is put into a list of its
    // own and tried again, so the same rules find the culprit. If each passes alone, the list as a
    // whole is blamed.
    for (const Value& each : Items(groups))
        if (!typedGroups(Value(each, {})))
            return interpreter.failOfKind(Message::AGroup, each);
    return interpreter.failOfKind(Message::AListOfGroups, groups);
}

// What sets ENTMAKE, ENTMAKEX and ENTMOD apart; takeGroups does the rest for all three. The name
// also goes into the message about a refusal.
struct Request {
    const wchar_t* name;
    int (*run)(const resbuf* groups, zds_name* made);
};
constexpr Request makes{L"ENTMAKE", zrdbEntMakeX};
// Same function as in makes, but an object of its own: takeGroups compares addresses to know that
// the name is wanted instead of the list. The two must not be merged.
constexpr Request makesNamed{L"ENTMAKEX", zrdbEntMakeX};
constexpr Request changes{L"ENTMOD", [](const resbuf* groups, zds_name*) { return zrdbEntMod(groups); }};

// The list that was given, or the name of the new object, when it has been done.
template <const Request& request> Value takeGroups(Interpreter& interpreter, Arguments arguments)
{
    zds_name name{};
    if (arguments.empty() || arguments[0].isNil())
        return request.run(nullptr, &name), Value(); // drops what has been collected
    const ValueList groups = typedGroups(arguments[0]);
    if (!groups)
        return failOfGroups(interpreter, arguments[0]);
    // Cleared first, so that a number left by an earlier call isn't taken for the outcome of this
    // one.
    ol_errno = 0;
    const int status = request.run(groups.get(), &name);
    if (status == ListStatus::Normal)
        return &request == &makesNamed ? named(name) : arguments[0];
    // Keyword is no refusal but the end of a block, so the user hears nothing and blockWhen
    // returns its name. Other failures are told and then give nil.
    if (status != ListStatus::Keyword)
        tellRefusal(request.name);
    return blockWhen(status);
}

// The value when the change was made. Else nil, and the user hears why.
Value afterChange(const wchar_t* function, const Value& value, const auto& change)
{
    // The change runs exactly once, after the number of the last error has been cleared. The value
    // was worked out by the caller before that, so it may describe what the change takes away.
    ol_errno = 0;
    if (change() == ListStatus::Normal)
        return value;
    tellRefusal(function);
    return {};
}

Value remove(Interpreter& interpreter, Arguments arguments)
{
    const zds_name* const name = nameOf(arguments[0], RTENAME);
    return name ? afterChange(L"ENTDEL", arguments[0], [&] { return zrdbEntDel(name); })
                : interpreter.failOfKind(Message::AnObject, arguments[0]);
}

Value drawAnew(Interpreter& interpreter, Arguments arguments)
{
    const zds_name* const name = nameOf(arguments[0], RTENAME);
    if (!name)
        return interpreter.failOfKind(Message::AnObject, arguments[0]);
    // Unlike the functions that go through afterChange, this one gives nil without a message when
    // it fails.
    return zrdbEntUpd(name) == ListStatus::Normal ? arguments[0] : Value();
}

Value next(Interpreter& interpreter, Arguments arguments)
{
    // A null name asks for the first object. Both (ENTNEXT) and (ENTNEXT nil) lead there, while
    // (ENTNEXT 5) is an error and must not quietly start from the beginning.
    const zds_name* const before = arguments.empty() ? nullptr : nameOf(arguments[0], RTENAME);
    if (!before && !arguments.empty() && !arguments[0].isNil())
        return interpreter.failOfKind(Message::AnObject, arguments[0]);
    zds_name name{};
    return namedWhen(zrdbEntNext(before, &name), name);
}

Value last(Interpreter&, Arguments)
{
    zds_name name{};
    const int status = zrdbEntLast(&name);
    return namedWhen(status, name);
}

Value ofHandle(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isText())
        return interpreter.failOfKind(Message::AText, arguments[0]);
    zds_name name{};
    // The answer of handent is used as a truth value here, not compared with ListStatus::Normal as
    // with the other calls.
    return handent(arguments[0].text(), &name) ? named(name) : Value();
}

Value registerApplication(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isText())
        return interpreter.failOfKind(Message::AName, arguments[0]);
    return zrdbRegApp(arguments[0].text()) == ListStatus::Normal ? arguments[0] : Value();
}

// --- Tables ---

Value nextRecord(Interpreter& interpreter, Arguments arguments)
{
    // The position in the table isn't kept here but behind zrdbTblNext; a second argument that is
    // set starts again with the first record. The temporary list lives until groupsOf has read it.
    return arguments[0].isText()
               ? groupsOf(ValueList(zrdbTblNext(arguments[0].text(), isSet(arguments, 1))).get())
               : interpreter.failOfKind(Message::AName, arguments[0]);
}

Value findRecord(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isText() || !arguments[1].isText())
        return interpreter.fail(Message::UseOfTables);
    return groupsOf(
        ValueList(zrdbTblSearch(arguments[0].text(), arguments[1].text(), isSet(arguments, 2))).get());
}

Value recordName(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isText() || !arguments[1].isText())
        return interpreter.fail(Message::UseOfTables);
    zds_name name{};
    return namedWhen(zrdbTblObjName(arguments[0].text(), arguments[1].text(), &name), name);
}

Value isValidName(Interpreter& interpreter, Arguments arguments)
{
    return arguments[0].isText() ? interpreter.truth(zrdbSNValid(arguments[0].text(), isSet(arguments, 1)) ==
                                                     ListStatus::Normal)
                                 : interpreter.failOfKind(Message::AText, arguments[0]);
}

// --- Extended data ---

Value orNil(int size)
{
    // Sizes below zero stand for failure. Zero is a proper answer and stays 0, which programs can
    // tell from nil.
    return size < 0 ? Value() : Value(size);
}

Value roomForData(Interpreter& interpreter, Arguments arguments)
{
    const zds_name* const object = nameOf(arguments[0], RTENAME);
    return object ? orNil(roomForExtendedData(object))
                  : interpreter.failOfKind(Message::AnObject, arguments[0]);
}

// (-3 ("APPLICATION" (1000 . "text") ...) ...)
Value sizeOfData(Interpreter& interpreter, Arguments arguments)
{
    // The argument is a single group, so it is wrapped into a list of one for typedGroups. The
    // first item of the result is -3 itself; the size is taken from the item after it, the name of
    // the first application.
    const ValueList data = typedGroups(Value(arguments[0], {}));
    return data ? orNil(sizeOfExtendedData(data->next))
                : interpreter.failOfKind(Message::AListOfGroups, arguments[0]);
}

// --- Dictionaries ---

Value rootDictionary(Interpreter&, Arguments)
{
    zds_name name{};
    return namedWhen(zrdbNamedObjDict(&name), name);
}

// A dictionary and one of its keys. Null: others were given, and the program is told.
const zds_name* dictionaryAndKey(Interpreter& interpreter, Arguments arguments)
{
    const zds_name* const dictionary = nameOf(arguments[0], RTENAME);
    // The failure is reported here, but its value is dropped, so a caller that gets null must
    // return a failure itself. findEntry and removeEntry return Value::failure(); addEntry and
    // renameEntry fail with the message for their own function.
    if (!dictionary || !arguments[1].isText())
        interpreter.fail(Message::UseOfDictionaries);
    return arguments[1].isText() ? dictionary : nullptr;
}

Value findEntry(Interpreter& interpreter, Arguments arguments)
{
    const zds_name* const dictionary = dictionaryAndKey(interpreter, arguments);
    return dictionary
               ? groupsOf(
                     ValueList(zrdbDictSearch(dictionary, arguments[1].text(), isSet(arguments, 2))).get())
               : Value::failure();
}

Value nextEntry(Interpreter& interpreter, Arguments arguments)
{
    const zds_name* const dictionary = nameOf(arguments[0], RTENAME);
    return dictionary ? groupsOf(ValueList(zrdbDictNext(dictionary, isSet(arguments, 1))).get())
                      : interpreter.failOfKind(Message::ADictionary, arguments[0]);
}

Value addEntry(Interpreter& interpreter, Arguments arguments)
{
    const zds_name* const dictionary = dictionaryAndKey(interpreter, arguments);
    const zds_name* const object = nameOf(arguments[2], RTENAME);
    // The third argument is tested together with the result for the first two, so any wrong
    // argument ends in the same message.
    if (!dictionary || !object)
        return interpreter.fail(Message::UseOfDictadd);
    return afterChange(L"DICTADD", arguments[2],
                       [&] { return zrdbDictAdd(dictionary, arguments[1].text(), object); });
}

Value removeEntry(Interpreter& interpreter, Arguments arguments)
{
    const zds_name* const dictionary = dictionaryAndKey(interpreter, arguments);
    if (!dictionary)
        return Value::failure();
    // Looked up before the removal, because the name of the object is the answer and the key leads
    // nowhere afterwards. The first item of the entry holds that name. A key that isn't there
    // gives nil without a message.
    const ValueList entry(zrdbDictSearch(dictionary, arguments[1].text(), 0));
    return entry ? afterChange(L"DICTREMOVE", named(entry->value.nameValue),
                               [&] { return zrdbDictRemove(dictionary, arguments[1].text()); })
                 : Value();
}

Value renameEntry(Interpreter& interpreter, Arguments arguments)
{
    const zds_name* const dictionary = dictionaryAndKey(interpreter, arguments);
    if (!dictionary || !arguments[2].isText())
        return interpreter.fail(Message::UseOfDictrename);
    // On success the answer is the new key.
    return afterChange(L"DICTRENAME", arguments[2],
                       [&] { return zrdbDictRename(dictionary, arguments[1].text(), arguments[2].text()); });
}

// Name, fewest and most arguments, function. The functions index their arguments relying on the
// fewest: takeGroups tests for none because ENTMAKE allows that, but remove reads arguments[0] at
// once. Lower a minimum only together with such a test.
constexpr BuiltIn objects[] = {
    {L"ENTGET", 1, 2, get},
    {L"ENTMAKE", 0, 1, takeGroups<makes>},
    {L"ENTMAKEX", 1, 1, takeGroups<makesNamed>},
    {L"ENTMOD", 1, 1, takeGroups<changes>},
    {L"ENTDEL", 1, 1, remove},
    {L"ENTUPD", 1, 1, drawAnew},
    {L"ENTNEXT", 0, 1, next},
    {L"ENTLAST", 0, 0, last},
    {L"HANDENT", 1, 1, ofHandle},
    {L"REGAPP", 1, 1, registerApplication},
    {L"XDROOM", 1, 1, roomForData},
    {L"XDSIZE", 1, 1, sizeOfData},
};

// The same rule holds here: addEntry and renameEntry read arguments[2] without asking, and
// optional arguments go through isSet.
constexpr BuiltIn tables[] = {
    {L"TBLNEXT", 1, 2, nextRecord},          {L"TBLSEARCH", 2, 3, findRecord},
    {L"TBLOBJNAME", 2, 2, recordName},       {L"SNVALID", 1, 2, isValidName},
    {L"NAMEDOBJDICT", 0, 0, rootDictionary}, {L"DICTSEARCH", 2, 3, findEntry},
    {L"DICTNEXT", 1, 2, nextEntry},          {L"DICTADD", 3, 3, addEntry},
    {L"DICTREMOVE", 2, 2, removeEntry},      {L"DICTRENAME", 3, 3, renameEntry},
};
} // namespace

std::span<const BuiltIn> objectFunctions()
{
    // The span refers to an array that lasts as long as the program, so it may be kept.
    return objects;
}

std::span<const BuiltIn> tableFunctions()
{
    return tables;
}
} // namespace zr::lisp
