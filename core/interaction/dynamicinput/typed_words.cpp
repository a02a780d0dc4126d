/*
 * Keeps the part of the command line that is being typed and calls back when it changes. The
 * editor and its input buffer are watched from construction to destruction; without a document
 * nothing is watched.
 */
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocImpDocument.h"
#include "dynamicinput/private/TypedLine.h"
#include "dynamicinput/private/TypedWords.h"

TypedWords::TypedWords(std::function<void()> hasChanged) : m_hasChanged(std::move(hasChanged))
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    m_editor = globals && globals->document() ? globals->document()->commandLineEditor() : nullptr;
    if (!m_editor)
        return;
    m_editor->addReactor(this);
    m_editor->promptAndInput()->inputBuffer()->addReactor(this);
}

TypedWords::~TypedWords()
{
    // Null means that the constructor added no reactor, so there is none to take off.
    if (!m_editor)
        return;
    m_editor->promptAndInput()->inputBuffer()->removeReactor(this);
    m_editor->removeReactor(this);
}

void TypedWords::read(const ZrApInputBuffer* line)
{
    if (line->isEmpty() || ZrApAppImp::theApp()->hasTypedAhead() || activity().scriptAnswers) // nobody looks
        return take({});
    ZrString text = line->text();
    const auto place = static_cast<std::size_t>(line->position());
    // The bar marks the caret: ab with the caret at 1 becomes a|b. At the end there is no mark.
    if (!line->isPositionEnd())
        text.insert(place, L"|");
    take(partUpTo(place, text));
}

void TypedWords::take(ZrString text)
{
    if (text == m_text)
        return;
    m_text = std::move(text);
    m_hasChanged();
}
