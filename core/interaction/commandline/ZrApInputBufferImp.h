// The typed text of one document. Keys come twice: the Queue operations put them into the document's
// command throat, behind whatever scripts, menus and the mouse have put there; when the command loop takes
// them out again, the Received operations edit the text.
#pragma once

#include "base/ZrReactorList.h"
#include "commandline/command_line.h"
#include "commandline/ZrInputBuffer.h"

class ZrApInputBufferImp : public ZrInputBuffer
{
public:
    ZrApInputBufferImp(ZrApInputBuffer* self, ZrApPromptAndInput* owner);
    ~ZrApInputBufferImp() override;

    static ZrApInputBuffer* createApiInstance(ZrApPromptAndInput* owner);
    static void destroyApiInstance(ZrApInputBuffer*& buffer);
    static ZrApInputBufferImp* getImp(const ZrApInputBuffer* buffer);

    ZrApInputBuffer* apiSelf() const { return m_self; }
    ZrApPromptAndInput* promptAndInput() const { return m_promptAndInput; }
    ZrApDocument* document() const;
    CCmdThroat* cmdThroat() const; // null: keys find nobody
    void addReactor(ZrApInputBufferReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(ZrApInputBufferReactor* reactor) { m_reactors.remove(reactor); }

    // Into the queue. True: the message was taken.
    bool routeMessageQueue(void* window, unsigned message, unsigned long long wParam, long long lParam,
                           long long& result);
    bool onKeyDownQueue(void* window, unsigned key, unsigned repeat, unsigned flags);
    bool onSysKeyDownQueue(void* window, unsigned key, unsigned repeat, unsigned flags);
    bool onCharQueue(void* window, unsigned character, unsigned repeat, unsigned flags);
    bool onWordQueue(std::wstring_view word); // as the characters one by one. False: these have to come
    void replaceInputQueue(const wchar_t* text);
    void onSetPositionQueue(void* window, int position);
    void onSetSelectedTextQueue(void* window, int start, int end);
    bool eatNextCharQueue() const { return m_eatCount > 0; }
    void setEatNextCharQueue(int count) { m_eatCount = std::max(m_eatCount + count, 0); }
    bool executeKeyword(const wchar_t* text);
    static bool parseKeywordForExecute(const ZrString& text, ZrString& keyword);
    static bool extractOption(const ZrString& text, ZrString& option);

    // Out of the queue.
    bool onKeyDownReceived(unsigned key, unsigned data, short kind);
    bool onCharReceived(unsigned character, unsigned repeat, unsigned flags);
    bool onHelpKeyReceived();
    void trimExcessSpaces(); // outside quotes and parentheses

    // A hidden input is kept and edited, but the line doesn't show it.
    bool visible() const { return m_visible; }
    void setVisible(bool visible);

    const ZrString& initialAbbrev() const { return m_initialAbbrev; }
    void setInitialAbbrev(const wchar_t* text) { m_initialAbbrev = text ? text : L""; }
    bool doAutoComplete(const ZrString& typed, ZrString& result);

    void addLegacyInputHistory(const ZrString& text);
    void flush();

protected:
    void notifyContentChanged() override;
    void notifyPositionChanged() override;
    void notifySelectionChanged() override;
    void notifyAccept(bool withSpace) override;
    void notifyCancel() override;

private:
    void queueEditKey(CCmdThroat& throat, unsigned key, unsigned data);
    bool queueFunctionKey(CCmdThroat& throat, unsigned key, unsigned repeat, unsigned flags);
    void queueCharacter(CCmdThroat& throat, unsigned character, unsigned repeat, unsigned flags);
    bool recallInput(int steps);
    bool onTab(CCmdThroat& throat, unsigned repeat, unsigned flags);
    void onCancelKey(CCmdThroat& throat, unsigned character, unsigned repeat, unsigned flags);
    void endInput();
    void samplePointerAgain();
    void resumeTracking();

    ZrApInputBuffer* const m_self;
    ZrApPromptAndInput* const m_promptAndInput;
    ZrReactorList<ZrApInputBufferReactor, ZrApInputBuffer> m_reactors;
    std::unique_ptr<ZrApAutoCompleteList> m_completions;
    int m_completionIndex = 0;
    ZrString m_initialAbbrev; // what stood there when Tab began to walk through completions; empty: no walk
    bool m_visible = true;
    int m_eatCount = 0;
};
