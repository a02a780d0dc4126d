// Who evaluates expressions that are typed in parentheses: the program's own evaluator (listprograms/),
// unless a module brings another. Without any such texts are texts.
#pragma once

#include "runtime/resbuf.h"
#include "runtime/ZrString.h"

class IZrListEvaluator
{
public:
    // GoesOn: it answers the prompt itself. Cancels: the command that asks is to end.
    enum class State { Done, NeedsMore, Failed, GoesOn, Cancels };
    struct Answer {
        State state;
        resbuf* value = nullptr; // the caller's; null: none
        int openParentheses = 0; // when it needs more
        bool isInText = false;
        ZrString text = {}; // the value for a user who only wanted to know it
    };

    // `continues`: the text goes on where the one before has ended. It tells of failures itself.
    virtual Answer evaluate(const wchar_t* text, bool continues) = 0;
    virtual void abandon() = 0;                      // the user doesn't finish what it needs more of
    virtual bool needsMore() const { return false; } // of an expression over several lines
    virtual bool isBusy() const { return true; }     // between begin and end of an evaluation: takes no other
    virtual void beginDrawing() {} // defines what the core calls by name, in the current drawing

protected:
    ~IZrListEvaluator() = default;
};

IZrListEvaluator* listEvaluator();                               // null: there is none
IZrListEvaluator* setListEvaluator(IZrListEvaluator* evaluator); // the one before

// True: it was evaluated. Nobody can be asked meanwhile: requests for input answer Rejected.
bool zredEvaluateLisp(const wchar_t* expression, resbuf*& result);
bool isEvaluatingForHost();

// What modules add to list programs stands above; it fills this in.
struct ListProgramServices {
    bool (*hasFunction)(const wchar_t* name);
    void (*start)(bool hasOneDrawing); // those that a new drawing begins with
    void (*reclaimSets)();             // that programs let go of
};
extern ListProgramServices listPrograms;
