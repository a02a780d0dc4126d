// Asks for a selection, as an object: texts, words, and what may be selected.
//
//     ZrEdPromptSelection prompt;
//     prompt.setMessageForAdding(L"Select circles");
//     ZrEdSelectionFilter circles;
//     circles.addFilter(0, L"CIRCLE");
//     ZrEdPromptSelectionResult result;
//     prompt.getSelection(result, &circles);
#pragma once

#include "input/ZrEdKeywordCollection.h"
#include "requests/prompt_status.h"
#include "selection/ZrEdSelectionSet.h"

// Conditions on the objects that are selected, as pairs of group code and value; see SelectionFilter.
class ZrEdSelectionFilter
{
public:
    ZrEdSelectionFilter() = default;
    ~ZrEdSelectionFilter();
    ZrEdSelectionFilter(const ZrEdSelectionFilter&) = delete;
    ZrEdSelectionFilter& operator=(const ZrEdSelectionFilter&) = delete;

    void addFilter(int code, int value); // of 16 or 32 bits, as the code has it
    void addFilter(int code, double value);
    void addFilter(int code, const ZrString& value);
    void addFilter(int code, double x, double y, double z);
    void addFilter(int code, const zds_name& name);

    const resbuf* resultBuffer() const { return m_first; } // null: none

private:
    zds_u_val* append(int code);

    resbuf *m_first = nullptr, *m_last = nullptr;
};

class ZrEdPromptSelectionResult
{
public:
    Zorv::PromptStatus status() const { return m_status; }
    const ZrEdSelectionSet& value() const { return m_set; } // of the last selection that was made

private:
    friend class ZrEdPromptSelection;
    Zorv::PromptStatus m_status = Zorv::eNormal;
    ZrEdSelectionSet m_set;
};

class ZrEdPromptSelection
{
public:
    // What the user typed, and what callbacks make of it: objects that are selected, or a reason why not.
    class InputCallbackArgs
    {
    public:
        explicit InputCallbackArgs(ZrString input) : m_input(std::move(input)) {}
        const ZrString& input() const { return m_input; }
        void setErrorMessage(const ZrString& message) { m_error = message; }
        void addObject(const ZrDbObjectId& object) { m_objects.append(object); }
        resbuf* resultBuffer() const; // a new list, the caller's

    private:
        const ZrString m_input;
        ZrString m_error;
        ZrDbObjectIdArray m_objects;
    };
    // Hear of words of the prompt, and of texts that it doesn't know, as long as they live. All prompts ask
    // all of them.
    class KeywordCallback
    {
    public:
        KeywordCallback();
        virtual ~KeywordCallback();
        KeywordCallback(const KeywordCallback&) = delete;
        KeywordCallback& operator=(const KeywordCallback&) = delete;
        virtual void onInput(InputCallbackArgs& input) = 0;
    };
    class UnknownCallback
    {
    public:
        UnknownCallback();
        virtual ~UnknownCallback();
        UnknownCallback(const UnknownCallback&) = delete;
        UnknownCallback& operator=(const UnknownCallback&) = delete;
        virtual void onInput(InputCallbackArgs& input) = 0;
    };

    // Each ends with a colon, also where none is given.
    const ZrString& messageForAdding() const { return m_adding; }
    const ZrString& messageForRemoval() const { return m_removal; }
    void setMessageForAdding(const ZrString& message);
    void setMessageForRemoval(const ZrString& message);
    // "[Fit/Window]", and the names for programs. False: there is text beside the words.
    bool setKeywords(const ZrString& list, const ZrString& globalNames);

    bool singlePickInSpace() const { return has(L'A'); }
    bool allowDuplicates() const { return has(L'D'); }
    bool selectEverythingInAperture() const { return has(L'E'); }
    bool prepareOptionalDetails() const { return has(L'N'); } // of objects inside blocks
    bool singleOnly() const { return has(L'S'); }
    bool allowSubSelections() const { return has(L'U'); }
    bool forceSubSelections() const { return has(L'V'); }
    bool rejectObjectsOnLockedLayers() const { return has(L'L'); }
    bool rejectObjectsFromNonCurrentSpace() const { return has(L'C'); }
    bool rejectPaperspaceViewport() const { return has(L'P'); }
    void setSinglePickInSpace(bool on) { set(L'A', on); }
    void setAllowDuplicates(bool on) { set(L'D', on); }
    void setSelectEverythingInAperture(bool on) { set(L'E', on); }
    void setPrepareOptionalDetails(bool on) { set(L'N', on); }
    void setSingleOnly(bool on) { set(L'S', on); }
    void setAllowSubSelections(bool on) { set(L'U', on); }
    void setForceSubSelections(bool on) { set(L'V', on); }
    void setRejectObjectsOnLockedLayers(bool on) { set(L'L', on); }
    void setRejectObjectsFromNonCurrentSpace(bool on) { set(L'C', on); }
    void setRejectPaperspaceViewport(bool on) { set(L'P', on); }

    void getSelection(ZrEdPromptSelectionResult& result, const ZrEdSelectionFilter* filter = nullptr) const;

private:
    bool has(wchar_t option) const { return m_options.find(option) != ZrString::npos; }
    void set(wchar_t option, bool on);

    ZrString m_adding, m_removal;
    ZrEdKeywordCollection m_keywords;
    ZrString m_options; // letters of zredSSGet
};
