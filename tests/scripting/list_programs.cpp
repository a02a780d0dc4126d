// A module brings an evaluator of list programs, and others add functions to them.
#include "modules/commands/list_functions.h"
#include "modules/commands/running_modules.h"
#include "support/Drafting.h"

#include <algorithm>
#include <map>
#include <stdexcept>

#include "base/ZrScopeGuard.h"
#include "database/classic_lists.h"
#include "modules/commands/command_state.h"
#include "registry/application_entry.h"
#include "registry/ZrEdCommand.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "scripting/application_input.h"
#include "scripting/module_functions.h"
#include "throat/command_state.h"
#include "throat/lisp_requests.h"
#include "throat/list_evaluator.h"
#include "variables/asymb.h"

namespace
{
using Symbols = std::map<ZrString, resbuf*>;
// Plays the evaluator that a module would bring, with a map as its store of symbols, and checks
// what the host passes to it and takes back. The SL- functions read their arguments from
// zredGetArgs and answer through the zredRet calls, while symbols and loaded keep what they were
// given. An Engine takes the evaluator's place for its lifetime and empties both at its end. It
// has to exist before a test defines functions that are to be called.
Symbols symbols;
std::vector<ZrString> loaded;

int getSymbol()
{
    const auto found = symbols.find(zredGetArgs()->value.stringValue);
    // An unknown name answers nil, one value answers itself and a longer chain answers a list, so
    // 2.5 alone comes back as a number.
    found == symbols.end() ? zredRetNil()
    : found->second->next  ? zredRetList(found->second)
                           : zredRetVal(found->second);
    return 1;
}

int putSymbol()
{
    const resbuf* const arguments = zredGetArgs();
    // A new name starts with a null pointer here, and a known one has its old list released before
    // the new one takes its place.
    resbuf*& value = symbols[arguments->value.stringValue];
    zrutRelRb(value);
    // The first argument is the name and all that follow are the value. The map gets a copy of its
    // own, which Engine releases.
    value = zrutCopyRb(arguments->next);
    return 1;
}

// Only notes the name, so that a test can check which files were asked for and in which order.
int loadFile()
{
    loaded.push_back(zredGetArgs()->value.stringValue);
    return 1;
}

int sum()
{
    double total = 0;
    // Whatever isn't RTREAL is read as a short, so callers may pass only these two types. No
    // arguments give 0.
    for (const resbuf* each = zredGetArgs(); each; each = each->next)
        total += each->restype == RTREAL ? each->value.realValue : each->value.shortValue;
    return zredRetReal(total) == ListStatus::Normal;
}

int failsBadly()
{
    // A result is set before the throw, so the test sees that the call still counts as failed.
    zredRetInt(1);
    throw 7; // what libraries throw need not be an exception of the language
}

// Remembers the evaluator it replaces and puts it back, so nested ones must end in reverse order,
// as locals do.
struct Engine : IZrListEvaluator {
    Engine() : before(setListEvaluator(this)) {}
    ~Engine()
    {
        setListEvaluator(before);
        for (const auto& [name, value] : symbols)
            zrutRelRb(value);
        symbols.clear();
        loaded.clear();
    }
    Answer evaluate(const wchar_t* text, bool) override
    {
        heard = text;
        if (asks) {
            ZrString answer;
            // Asks the user in the middle of an evaluation and keeps the status, as the test can't
            // see it otherwise.
            status = zredGetString(0, L"Who? ", answer);
        }
        // The text isn't computed: "(+" at its start means success. The 3 goes along with a
        // failure as well, which lets a test see that the host drops it then.
        return {heard.starts_with(L"(+") ? State::Done : State::Failed, zrutBuildList(RTSHORT, 3, 0)};
    }
    void abandon() override {}

    IZrListEvaluator* const before;
    ZrString heard;
    bool asks = false;
    int status = 0;
};

class ListPrograms : public Drafting
{
protected:
    // Name and function meet only through the code: the first call ties the name to it, the second
    // the function.
    static void define(const wchar_t* name, int code, int (*function)())
    {
        EXPECT_EQ(zredDefun(name, code), ListStatus::Normal);
        EXPECT_EQ(zredRegFunc(function, code), ListStatus::Normal);
    }
    static void defineEngine()
    {
        define(L"SL-GETSYM", 1, getSymbol);
        define(L"SL-PUTSYM", 2, putSymbol);
        define(L"SL-LOAD", 3, loadFile);
    }
    // Takes over the call list and releases it together with the result. No result gives -1, which
    // none of the sums here can be.
    static double realOf(resbuf* call)
    {
        resbuf* result = nullptr;
        EXPECT_EQ(zredInvoke(call, &result), ListStatus::Normal);
        const double value = result ? result->value.realValue : -1;
        zrutRelRb(call);
        zrutRelRb(result);
        return value;
    }
};
} // namespace

TEST_F(ListPrograms, ArePossibleOnlyWithAnEvaluator)
{
    inCommand([] {
        IZrListEvaluator* const own = setListEvaluator(nullptr);
        // Declared before engine, so it runs after engine's destructor, which puts back the null
        // it found; the fixture's own evaluator returns last.
        const ZrScopeGuard back([=] { setListEvaluator(own); });
        resbuf* value = nullptr;
        EXPECT_EQ(zredDefun(L"sum", 1), ListStatus::Normal); // for nobody
        EXPECT_EQ(zredGetSym(L"a", &value), ListStatus::Failed);
        EXPECT_FALSE(zredEvaluateLisp(L"(+ 1 2)", value));
        const Engine engine;
        resbuf* const call = zrutBuildList(RTSTR, L"sum", 0);
        // The name was defined while there was no evaluator, and one that comes later doesn't make
        // it callable.
        EXPECT_EQ(zredInvoke(call, &value), ListStatus::Error);
        zrutRelRb(call);
    });
}

TEST_F(ListPrograms, CallFunctionsOfModules)
{
    inCommand([] {
        const Engine engine;
        define(L"sum", 7, sum);
        // The name is found in capitals too, and 1 as a short plus 2.0 as a real makes 3.
        EXPECT_EQ(realOf(zrutBuildList(RTSTR, L"SUM", RTSHORT, 1, RTREAL, 2.0, 0)), 3);
        resbuf* const many = zrutBuildList(RTSTR, L"sum", 0);
        resbuf* last = many;
        // Hangs 40 ones behind the name, one at a time, as last always points to the end of the
        // chain. The sum of 40 shows that none gets lost.
        for (int i = 0; i < 40; ++i, last = last->next)
            last->next = zrutBuildList(RTSHORT, 1, 0);
        EXPECT_EQ(realOf(many), 40);
        EXPECT_EQ(zredRetInt(1), ListStatus::Error) << "nobody called";

        define(L"sum", 8, failsBadly); // in place of the first
        resbuf* result = nullptr;
        resbuf* const call = zrutBuildList(RTSTR, L"sum", 0);
        EXPECT_EQ(zredInvoke(call, &result), ListStatus::Error);
        zrutRelRb(result);
        EXPECT_EQ(zredUndef(L"sum", 8), ListStatus::Normal);
        // Removing the second definition doesn't bring back the first with code 7. The call list
        // can be used again, as zredInvoke leaves it to the caller.
        EXPECT_EQ(zredInvoke(call, &result), ListStatus::Error);
        zrutRelRb(call);
    });
}

TEST_F(ListPrograms, TellAnEvaluatorWhatModulesDefine)
{
    // Static, because follow captures nothing and so can be passed as a plain function pointer.
    static ZrString told;
    told.clear();
    const auto follow = [](int isDefined, ZrEdCommand* function) {
        // The prefix keeps out functions that other code may define. It is in capitals, as the
        // names are told that way.
        if (ZrString(function->globalName()).starts_with(L"OF "))
            told += ZrString(isDefined ? L"+" : L"-") + function->globalName() + L" ";
    };
    zrrxAddBuiltInModule(L"evaluator.zrx", [](ZrRx::AppMsgCode, void*) { return 0; });
    ASSERT_TRUE(zrrxLoadModule(L"evaluator.zrx", false));
    ZrRxGenHand* const module =
        zr::registered<ZrRxImpDynamicLinker>(L"DynamicLinker")->find(L"evaluator.zrx");
    ASSERT_TRUE(module);
    inCommand([=] {
        const Engine engine;
        define(L"of others", 1, sum);
        EXPECT_EQ(zdsi_allregfun(module), 0) << "it doesn't hear";
        EXPECT_EQ(zdsi_regfun(module, follow), 1);
        // This gave 0 before the module listened. "of others" was defined earlier still, yet is
        // told just once.
        EXPECT_EQ(zdsi_allregfun(module), 1);
        define(L"of friends", 2, sum);
        // Makes the module the current application, so that it defines the next function itself.
        // What a module defines isn't told to it, and "of its own" is missing from the text below.
        RxZDSAppTableEntryType* const core = setGApp(zdsi_getGApp(module));
        define(L"of its own", 3, sum);
        setGApp(core);
        zredUndef(L"of others", 1);
        // A null function ends the listening, so the removal of "of friends" isn't told.
        EXPECT_EQ(zdsi_regfun(module, nullptr), 1);
        zredUndef(L"of friends", 2);
    });
    EXPECT_EQ(told, L"+OF OTHERS +OF FRIENDS -OF OTHERS ");
    EXPECT_TRUE(zrrxUnloadModule(L"evaluator.zrx"));
}

TEST_F(ListPrograms, ShareTheirSymbols)
{
    inCommand([] {
        const Engine engine;
        defineEngine();
        resbuf* value = nullptr;
        // getSymbol answers nil for a name it doesn't know, which arrives as success with a null
        // value.
        EXPECT_EQ(zredGetSym(L"size", &value), ListStatus::Normal);
        EXPECT_EQ(value, nullptr);
        resbuf* const two = zrutBuildList(RTREAL, 2.5, RTREAL, 3.5, 0);
        EXPECT_EQ(zredPutSym(L"two words", two), ListStatus::Error);
        EXPECT_EQ(ol_errno, 83);
        EXPECT_EQ(zredPutSym(L"size", two), ListStatus::Error);
        EXPECT_EQ(ol_errno, 84);
        // Cuts off and releases the second value. The same list with 2.5 alone is then accepted,
        // so the chain was what error 84 was about.
        zrutRelRb(std::exchange(two->next, nullptr));
        EXPECT_EQ(zredPutSym(L"size", two), ListStatus::Normal);
        EXPECT_EQ(zredGetSym(L"size", &value), ListStatus::Normal);
        ASSERT_TRUE(value);
        EXPECT_EQ(value->value.realValue, 2.5);
        zrutRelRb(value);
        EXPECT_EQ(zredPutSym(L"C:HOUSE", two), ListStatus::Normal);
        // A symbol with "C:" before its name counts as a command, here HOUSE.
        EXPECT_EQ(zredIsCommandNameInUse(L"HOUSE"), 3);
        EXPECT_EQ(zredIsCommandNameInUse(L"BARN"), 0);
        EXPECT_EQ(zredRegisterLispAsCommand(L"HOUSE", L"size"), Zorv::eKeyNotFound) << "no function";
        zrutRelRb(two);
        EXPECT_EQ(zredZrxLoad(L"format.exe"), ListStatus::Error);
        EXPECT_EQ(ol_errno, 93);
    });
}

TEST_F(ListPrograms, AskNobodyWhileTheyRunForTheHost)
{
    inCommand([] {
        Engine engine;
        engine.asks = true;
        resbuf* value = nullptr;
        EXPECT_TRUE(zredEvaluateLisp(L"(+ 1 2)", value));
        ASSERT_TRUE(value);
        EXPECT_EQ(value->value.shortValue, 3);
        zrutRelRb(value);
        // The question is refused, but the evaluation around it still succeeds with 3.
        EXPECT_EQ(engine.status, ListStatus::Rejected);
        EXPECT_EQ(ol_errno, 85);
        EXPECT_TRUE(zredEvaluateLisp(L"(wrong)", value));
        // The call returns true for a failed evaluation as well; only the null value tells the
        // difference.
        EXPECT_EQ(value, nullptr);
    });
}

// Whatever stands in the text of an error stays a text.
TEST_F(ListPrograms, HandleErrorsOfFunctionsThemselves)
{
    inCommand([] {
        Engine engine;
        // The quotes have to reach the evaluator escaped. Otherwise they would end the string
        // early and (quit) would be read as a call.
        define(L"breaks", 9, [] { return zrediSetFailString("no \"(quit)\""); });
        resbuf* result = nullptr;
        resbuf* const call = zrutBuildList(RTSTR, L"breaks", 0);
        zredInvoke(call, &result);
        zrutRelRb(call);
        EXPECT_EQ(engine.heard, L"(*error* \"no \\\"(quit)\\\"\")");
    });
}

TEST_F(ListPrograms, AreLoadedForEachDrawing)
{
    // Made outside the command, because the text is checked after the command has ended.
    const Engine engine;
    inCommand([] {
        defineEngine();
        // Code 4, as defineEngine has taken 1 to 3.
        define(L"s::startup-load", 4, sum);
        olrequest(ListRequest::Start, true);
        EXPECT_EQ(loaded.size(), 4u);
        EXPECT_TRUE(loaded[3].ends_with(L"doc"));
    });
    EXPECT_EQ(engine.heard, L"(s::startup-load)");
}
