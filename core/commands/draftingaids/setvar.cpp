// SETVAR, and the names of variables typed as commands.
#include <climits>
#include <cmath>
#include <map>
#include <utility>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "commandline/text_window.h"
#include "coordinates/status_line.h"
#include "database/classic_numbers.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/symbol_names.h"
#include "drawing/new_curves.h"
#include "geometry/classic_vectors.h"
#include "hostui/file_requests.h"
#include "input/message_names.h"
#include "properties/layer_names.h"
#include "questions/questions.h"
#include "questions/Reading.h"
#include "questions/typed_names.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "requests/keyword_text.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"
#include "runtime/QnCharFormatter.h"
#include "throat/machine.h"
#include "variables/keyword_values.h"
#include "variables/message_names.h"
#include "variables/system_variables.h"
#include "variables/value_text.h"

namespace
{
// Longer names are not looked up at all: find() answers as for an unknown variable. A name of
// exactly 30 characters still goes through.
constexpr std::size_t longestName = 30;
constexpr int pauseAfterPage = 22;

// Filled by setvarc() as soon as a variable is found, in capitals. While it is empty, askName()
// offers no default.
struct LastVariable { // of the document: Enter takes it again
    ZrString name;
};
LastVariable& lastVariable()
{
    return GetDocGlobals()->part<LastVariable>();
}

// The new value of one variable

// What may be typed differs from what the variable takes: some values only the program sets, and others are
// refused after the prompt, so that scripts go on with their next command.
struct PromptRange {
    std::wstring_view variable;
    int least, greatest;
};
// A row here takes the place of the variable's own least() and greatest() in readNumber(). For
// DIMTAD every short passes the prompt, so that it is set() that refuses a wrong one, and that
// refusal ends the dialogue instead of asking again.
constexpr PromptRange promptRanges[] = {{L"DIMTAD", SHRT_MIN, SHRT_MAX}, {L"FRAME", 0, 2}, {L"UOSNAP", 0, 1}};

// One conversation about one variable: run() shows it or repeats ask(), ask() reads a value with
// read() and hands it to set(). It keeps only a reference, so the variable must outlive it.
class ValueDialogue
{
public:
    explicit ValueDialogue(const AbstractSysVar& variable)
        : m(variable), m_name(variable.name().trimLeft(L"*"))
    {
    }

    // A variable that is read-only is shown with the reason and never asked for. For the others
    // ask() is repeated as long as a refused answer may be typed again.
    void run()
    {
        ZrString reason;
        if (m.isReadOnly(&reason)) {
            showOnly(reason);
            return;
        }
        // Read here only to learn whether there is a value at present. ask() fetches its own copy
        // in each round.
        SysvarValue value;
        if (!m.getValue(value)) {
            refuseAnswer(inWords(Message::NotNow));
            return;
        }
        while (ask() == Next::Again) {
        }
        // Runs however the questions ended, even if the value stayed as it was, but not after the
        // two early returns above.
        modelupd(0);
    }

private:
    enum class Next { Again, Ends };

    const AbstractSysVar& m;
    const ZrString m_name;

    // The comparison is exact, so the names in the list have to be written in the same case as the
    // variable's own.
    bool isOneOf(std::initializer_list<std::wstring_view> names) const
    {
        return std::ranges::find(names, std::wstring_view(m_name.c_str())) != names.end();
    }

    // A variable that is both locked and read-only is reported as locked. The reason follows on
    // its own only if isReadOnly() gave one.
    void showOnly(const ZrString& reason)
    {
        SysvarValue value;
        m.getValue(value);
        aprint(ZrString::format(L"\n%s = %s%s", m_name, quoted(m, value),
                                rcCoreMsg(m.isLocked() ? Message::IsLocked : Message::IsReadOnly)));
        if (!reason.empty())
            aprint(reason + L"\n");
    }

    Next ask()
    {
        SysvarValue value;
        m.getValue(value);
        // A zero in either field means that the variable has no words of its own: the general
        // prompt is used then, or no keywords are offered.
        const NumberWords words = numberWords(m);
        const Question question(ZrString::format(rcCoreMsg(words.prompt ? words.prompt : Message::NewValue),
                                                 m_name, explanationOfDot(m), quotedInShort(m, value)),
                                words.keywords ? rcCoreMsg(words.keywords) : ZrString());
        // read() writes into value, so the present one is kept aside. For the three variables
        // named below, Enter sets that same value once more; for the others Enter ends the
        // dialogue without calling setValue().
        const SysvarValue before = value;
        const Answer answer = read(question, value);
        if (answer.isNothing())
            return isOneOf({L"DIMASO", L"DIMASSOC", L"WSCURRENT"}) ? set(before) : Next::Ends;
        if (!answer.isGiven())
            return Next::Ends;
        // The name of a layer that exists passes at once. Another one must at least be valid as a
        // symbol name, or the user is asked again.
        if (isOneOf({L"DIMLAYER", L"MLEADERLAYER", L"XREFLAYER"}) && layerNamed(value.text).isNull() &&
            !zrdbIsValidSymbolName(value.text))
            return refuseAndAskAgain(inWords(Message::ValueRefused)) ? Next::Again : Next::Ends;
        return set(value);
    }

    // The kind of the variable decides which question is asked. Slopes come first, because they
    // are angles whatever type() says, and Real leaves the switch for the choice between a plain
    // number and a length below.
    Answer read(const Question& question, SysvarValue& value) const
    {
        if (isSlope(m))
            return askAngle(question, value.real, {.kind = AngleKind::Slope});
        switch (m.type()) {
        case VariableType::Short: return readNumber(question, value.number);
        case VariableType::Long: return readLong(question, value.number);
        case VariableType::Text: return readText(question, value.text);
        case VariableType::Point2d:
        case VariableType::Point3d: return readPoint(question, value.point);
        case VariableType::Angle: return askAngle(question, value.real, {.kind = AngleKind::Turn});
        case VariableType::Orientation: return readOrientation(question, value.real);
        case VariableType::Real: break;
        }
        const bool isWidth = m_name == L"HPPATHWIDTH";
        return m.secondaryType() == ZrRxVariable::Number
                   ? askNumber(question, value.real, {.notZero = isWidth, .notNegative = isWidth})
                   : readLength(question, value.real, isWidth);
    }

    // Or a factor, which may be a fraction: 1/2.
    static Answer readLength(const Question& question, double& length, bool isWidth)
    {
        const unsigned control = isWidth ? InputControl::NotZero | InputControl::NotNegative : 0;
        const auto read = [&](Reading& input) { input.length(length); };
        // The prompt takes either a length, which is returned at once, or free text, which
        // scanrval() must turn into a number: 1/2 becomes 0.5. Text it can't read leads to another
        // round or, if the user may not go on, to a cancelled answer.
        for (;;) {
            ZrString typed;
            const Answer answer = askByReading(question, read, {.control = control, .text = &typed});
            if (!answer.isText())
                return answer;
            if (scanrval(typed, &length, true))
                return Answer::given();
            if (!refuseAndAskAgain(Message::NotUnderstood))
                return Answer::cancelled();
        }
    }

    Answer readNumber(const Question& question, int& number) const
    {
        // Without a row of its own the search gives the end of the table, which must not be
        // dereferenced. That is why isOwn is tested before each use of range.
        const auto* range = std::ranges::find(promptRanges, std::wstring_view(m_name.c_str()),
                                              [](const PromptRange& row) { return row.variable; });
        const bool isOwn = range != std::end(promptRanges);
        const Answer answer = askInteger(question, number,
                                         {.least = isOwn ? range->least : m.least(),
                                          .most = isOwn ? range->greatest : m.greatest(),
                                          .expected = numberWords(m).expected});
        // A keyword counts as given once valueOfKeyword() has put its number into number. If it
        // has none, the option itself goes back and ask() ends without setting anything.
        return answer.isOption() && valueOfKeyword(m, answer.place(), number) ? Answer::given() : answer;
    }

    static Answer readLong(const Question& question, int& number)
    {
        // The count is read without a sign and brought back by a cast. Where int has 32 bits,
        // 3000000000 comes back as -1294967296 and is left for setValue() to judge; a present -1
        // makes the way there and back unchanged.
        auto count = static_cast<unsigned>(number);
        const Answer answer = askByReading(question, [&](Reading& input) { input.count(count); });
        number = static_cast<int>(count); // one that is too large is refused with the others
        return answer;
    }

    static Answer readPoint(const Question& question, ZrGePoint3d& point)
    {
        // The point goes through the drawing plane and is stored in the user's system. Without an
        // answer the caller's point stays untouched.
        LocalPoint local;
        const Answer answer = askPoint(question, local, {.onlyMeasures = true});
        if (answer.isGiven())
            point = inUserSystem(local).numbers();
        return answer;
    }

    // Kept from the user's X axis, read from the plane's.
    static Answer readOrientation(const Question& question, double& angle)
    {
        // A copy, so that a cancelled question leaves the caller's angle alone. Only a given one
        // is converted and stored.
        double turned = angle;
        const Answer answer = askAngle(question, turned, {.kind = AngleKind::Direction});
        if (answer.isGiven())
            angle = angleFromPlane(turned);
        return answer;
    }

    Answer readText(const Question& question, ZrString& text) const
    {
        ZrString typed;
        const Answer answer = m.isSymbolName() ? askForName(question, typed) : askText(question, typed);
        if (!answer.isGiven())
            return answer;
        // The order matters: coded characters are decoded first, then the quotes go, and only the
        // bare text is compared with the keywords. Two quotes with nothing between them are the
        // way to empty the variable.
        typed = QnCharFormatter::fromCIFMIF(typed);
        typed = typed == L"\"\"" ? ZrString() : withoutQuotes(typed); // as the question shows the present one
        const unsigned keywords = textKeywords(m);
        // Zero stands for no keywords or none that fits, and the typed text is then taken
        // literally. Otherwise the variable's text for that keyword is stored, not what the user
        // typed.
        const int keyword = keywords ? keywordMeant(typed, rcCoreMsg(keywords)) : 0;
        text = keyword > 0 ? textOfKeyword(m, keyword) : typed;
        return answer;
    }

    ZrString inWords(unsigned message) const { return ZrString::format(rcCoreMsg(message), m_name); }

    Next set(const SysvarValue& value)
    {
        bool told = false;
        // Cleared first, so that the test for NotNow below sees only what setValue() left there.
        // Success puts the earlier number back; after a refusal the new one remains.
        const short errorBefore = std::exchange(ol_errno, 0);
        if (m.setValue(value, told)) {
            ol_errno = errorBefore;
            return Next::Ends;
        }
        // If setValue() has told a reason, the user may try again, and the reason is taken out so
        // that it can't turn up at a later refusal. Otherwise the refusal ends the dialogue.
        if (told)
            return refuseAndAskAgain(std::exchange(whyRefused(), {})) ? Next::Again : Next::Ends;
        const bool isLater = ol_errno == VariableError::NotNow;
        refuseAnswer(!whyRefused().empty() ? whyRefused()
                                           : inWords(isLater ? Message::NotNow : Message::ValueRefused));
        return Next::Ends;
    }
};

// Lists

bool list()
{
    ZrString pattern;
    if (!askText(Message::WhichVariables, pattern, {.byDefault = L"*", .kind = TextKind::Word}).isGiven())
        return false;
    pattern.makeUpper();
    openTextWindow();
    // Output stops after each page from here on. more(0) below ends that, so both ways out of the
    // printing loop have to reach it.
    more(pauseAfterPage);
    // Collected before printing, because the map brings the lines into order and its being empty
    // tells that nothing matched.
    std::map<ZrString, ZrString> lines; // by name
    AbstractSysVar::forEach([&](const AbstractSysVar& variable) {
        SysvarValue value;
        if (variable.has(VariableFlag::Deprecated) || !variable.isListedFor(pattern) ||
            !variable.getValue(value))
            return true;
        const ZrString text = quotedInShort(variable, value);
        const bool isFixed = variable.isReadOnly();
        const unsigned form = variable.isLocked() ? Message::ListedLocked : Message::ListedReadOnly;
        // With the key in capitals the order doesn't depend on case. If two names differ only in
        // case, the first one met is kept.
        lines.try_emplace(ZrString(variable.name()).makeUpper(),
                          ZrString::format(L"\n%-17s %s", variable.name(),
                                           isFixed ? ZrString::format(rcCoreMsg(form), text) : text));
        return true;
    });
    for (const auto& [name, line] : lines) {
        if (usrbrk())
            break;
        aprint(line);
    }
    more(0);
    aprint(lines.empty() ? rcCoreMsg(Message::NoneHasSuchAName) : ZrString(L"\n"));
    return !lines.empty();
}

bool askName(ZrString& name)
{
    const ZrString& last = lastVariable().name;
    const auto usual = last.empty() ? std::nullopt : std::optional(last);
    return askText(Message::VariableName, name, {.byDefault = usual, .kind = TextKind::Word}).isGiven();
}

// Old variables count as unknown, unless REDEFINE has brought them back.
bool isDeprecated(const AbstractSysVar& variable)
{
    // Without a registry nobody can tell what was redefined, so no variable counts as deprecated.
    ZrEdImpCommandStack* registry = commandRegistry();
    if (!variable.has(VariableFlag::Deprecated) || !registry)
        return false;
    const ZrEdCommand* command =
        registry->findCommandInGroup(variable.name(), registry->setvarGroup(), true, false, 0, 0);
    return !command || command->commandFlags() & CommandFlag::Undefined;
}

std::unique_ptr<AbstractSysVar> find(const ZrString& name)
{
    auto variable = name.size() > longestName ? nullptr : AbstractSysVar::findSysVar(name);
    // The move has to be written out: a unique_ptr can't be copied, and a variable inside a
    // conditional expression isn't moved by itself on return.
    return variable && isDeprecated(*variable) ? nullptr : std::move(variable);
}
} // namespace

// With a name and without ask this only tells whether there is such a variable. With a name and
// ask it goes straight to the dialogue, and with no name it asks for one or for a list. The result
// is 1 once a dialogue has run, even if the new value was refused.
int setvarc(const wchar_t* name, bool ask)
{
    const bool isGiven = name && *name;
    if (isGiven && !ask)
        return find(name) != nullptr;
    ZrString wanted = name;
    if (!isGiven && !askName(wanted))
        return 0;
    if (!isGiven && asksForList(wanted))
        return list();

    wanted.makeUpper();
    const auto variable = find(wanted);
    if (!variable) {
        // A name that came from the caller fails silently; the 0 is all the caller gets.
        if (!isGiven)
            say(Message::UnknownVariable);
        return 0;
    }
    // Remembered before the dialogue, so a variable that is read-only or whose value is refused is
    // also the next default.
    lastVariable().name = wanted;
    ValueDialogue(*variable).run();
    return 1;
}
