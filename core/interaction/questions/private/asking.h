// What questions of all kinds do alike.
#pragma once

#include "questions/questions.h"
#include "requests/read_status.h"
#include "requests/request_bits.h"

// Null stands for no options, in step with baseControlOf, which leaves out MatchKeywords in that
// case.
inline const wchar_t* optionsOf(const Question& question)
{
    return question.options().empty() ? nullptr : question.options().c_str();
}

template <class Wishes> int baseControlOf(const Question& question, const Wishes& wishes)
{
    return static_cast<int>((wishes.isNeeded ? 0 : InputControl::AllowNull) |
                            (question.options().empty() ? 0 : InputControl::MatchKeywords));
}

// For wishes that also have notZero and notNegative; points and words have to use baseControlOf.
template <class Wishes> int controlOf(const Question& question, const Wishes& wishes)
{
    return baseControlOf(question, wishes) |
           static_cast<int>((wishes.notZero ? InputControl::NotZero : 0) |
                            (wishes.notNegative ? InputControl::NotNegative : 0));
}

template <class Value>
ZrString textOffering(const Question& question, const std::optional<Value>& value, const wchar_t* format)
{
    // "Radius" becomes "Radius <5>: " with an offer of 5 and "Radius: " without. A text ending in
    // a blank is taken as complete: it gets no brackets, and an open one serves as the format for
    // the value itself.
    const ZrString& text = question.text();
    if (text.ends_with(L" "))
        return value && question.isOpen() ? ZrString::format(text, *value) : text;
    return value ? text + L" <" + ZrString::format(format, *value) + L">: " : text + L": ";
}

// Enter stands for what was offered.
template <class Value>
Answer answerOr(int status, const Question& question, Value& value, const std::optional<Value>& byDefault)
{
    // Without a default, Null stays, so that isNothing can tell Enter from a value.
    if (status == UDStatus::Null && byDefault) {
        value = *byDefault;
        status = UDStatus::Value;
    }
    return {status, question.options()};
}
