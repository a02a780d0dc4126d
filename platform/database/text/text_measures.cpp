// The text of a dimension that is edited, and how the dimension looks meanwhile.
#include <algorithm>
#include <utility>

#include "database/text/written_paragraphs.h"
#include "database/text_editing.h"
#include "database/ZrDbDimension.h"

// A mark is one unit whose letter is the placeholder Measure, so the letter says that it is a mark
// and the code says which. The first match wins, and -1 means that there is none.
int TextEditor::placeOf(const wchar_t* measure) const
{
    for (int place = 0; place < length(); ++place)
        if (letterAt(place) == zr::TextUnit::Measure && codeOf(place) == measure)
            return place;
    return -1;
}

bool TextEditor::toggleMeasure(const wchar_t* mark)
{
    const int place = placeOf(mark);
    // The mark is a single place, however many letters its code has, so erasing it takes one step.
    return place < 0 ? insert_mtext(mark) : erase(place, place + 1);
}

bool TextEditor::setVariables(const std::vector<Variable>& variables)
{
    ZrDbDimension* const dimension = ZrDbDimension::cast(&m_entity);
    if (!dimension)
        return false;
    const State before = m_now;
    for (const auto& [name, value] : variables) {
        // emplace() leaves an entry that is there already, so the value from before the first
        // change is the one kept.
        m_usualVariables.emplace(name, dimension->variable(name));
        m_now.variables[name] = value;
    }
    // all_of() stops at the first variable that is refused, and those in front of it are set by
    // then.
    const bool isPossible = std::ranges::all_of(variables, [&](const Variable& each) {
        return dimension->setVariable(each.name, each.value) == Zorv::eOk;
    });
    // m_now goes back to the earlier state first, so that keepStep() meets that state and not the
    // changed one. After a refusal it simply stays there when show() runs.
    State changed = std::exchange(m_now, before);
    if (isPossible) {
        keepStep();
        m_isTyping = false;
        m_after.clear();
        m_now = std::move(changed);
    }
    show();
    return isPossible;
}

bool TextEditor::isInParentheses() const
{
    return length() > 1 && letterAt(0) == L'(' && letterAt(length() - 1) == L')';
}

bool TextEditor::toggleParentheses()
{
    ZrString contents = m_now.contents;
    const bool goes = isInParentheses();
    if (goes) {
        // The places in m_units belong to the old contents. Changing the end first leaves the
        // front where they say it is.
        contents.erase(m_units.back().from, m_units.back().to - m_units.back().from);
        contents.erase(m_units.front().from, m_units.front().to - m_units.front().from);
    } else {
        contents.insert(insertionPlace(length()), L")");
        contents.insert(insertionPlace(0), L"(");
    }
    // The caret moves with the letter that it stood at. In (abc) a caret at 5 becomes 4 and is
    // held at 3, the end of abc. isInParentheses() asks for two letters, so the upper bound can't
    // fall below 0.
    const int caret = goes ? std::clamp(m_now.caret - 1, 0, length() - 2) : m_now.caret + 1;
    return change(std::move(contents), caret, Step::New);
}
