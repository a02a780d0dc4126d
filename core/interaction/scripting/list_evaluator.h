// Who evaluates expressions that are typed in parentheses. The program has nobody of its own: a module brings
// one. Without it such texts are texts.
#pragma once

#include "runtime/resbuf.h"

class IZrListEvaluator
{
public:
    enum class State { Done, NeedsMore, Failed };
    struct Answer {
        State state;
        resbuf* value = nullptr; // the caller's; null: none
        int openParentheses = 0; // when it needs more
        bool isInText = false;
    };

    // `continues`: the text goes on where the one before has ended. It tells of failures itself.
    virtual Answer evaluate(const wchar_t* text, bool continues) = 0;
    virtual void abandon() = 0; // the user doesn't finish what it needs more of

protected:
    ~IZrListEvaluator() = default;
};

IZrListEvaluator* listEvaluator();                               // null: there is none
IZrListEvaluator* setListEvaluator(IZrListEvaluator* evaluator); // the one before
