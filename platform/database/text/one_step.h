/*
 * Marks a stretch of editing as one step through flags of the editor: only the outermost object
 * clears m_hasStep, and only its end clears m_joinsSteps.
 */
#pragma once

#include "database/text_editing.h"

class TextEditor::OneStep
{
public:
    explicit OneStep(TextEditor& editor) : m_editor(editor), m_isOutermost(!editor.m_joinsSteps)
    {
        if (m_isOutermost)
            editor.m_hasStep = false;
        editor.m_joinsSteps = true;
    }
    ~OneStep() { m_editor.m_joinsSteps = !m_isOutermost; }
    OneStep(const OneStep&) = delete;
    OneStep& operator=(const OneStep&) = delete;

private:
    TextEditor& m_editor;
    const bool m_isOutermost;
};
