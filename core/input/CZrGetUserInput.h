// Asks the user for a point, distance, angle, number, window or keyword.
//
//     CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords, L"Close Undo _ Close
//     Undo"); input.prompt(L"Next point: "); switch (input.GetPoint(point)) …        // UDStatus; 1 and up:
//     the keyword's number
//
// Points are local. The forms without a packet use the request's own.
#pragma once

#include "input/CZrCoreInput.h"

struct GeditLevel;
struct osnapData;

class CZrGetUserInput : public CZrCoreInput
{
public:
    CZrGetUserInput();
    CZrGetUserInput(int flags, const wchar_t* keywords);
    ~CZrGetUserInput();
    CZrGetUserInput& operator=(const CZrGetUserInput& other); // the request's own state, not what was read

    int GetKeyword(upacket* packet);
    int GetKeyword();

    int GetPoint(double* point);
    int GetPoint(double* x, double* y, double* z);
    int GetPoint(upacket* packet, double* point);
    int GetPoint(upacket* packet, double* x, double* y, double* z);
    // With a rubber band and ortho from the last point.
    int GetPointApplyOrtho(double* point);
    int GetPointApplyOrtho(double* x, double* y, double* z);
    int GetPointApplyOrtho(upacket* packet, double* point);
    int GetPointApplyOrtho(upacket* packet, double* x, double* y, double* z);

    int GetDistance(double* distance);
    int GetDistance(upacket* packet, double* distance);
    int GetDistanceAndInputType(double* distance, short* kind);
    int GetAngle(double* angle);
    int GetAngle(upacket* packet, double* angle);

    // What the user's words mean.
    int CheckStringAgainstKeywords(const wchar_t* input, const wchar_t* list, bool collect, short& count,
                                   ZrString& candidates);
    int CheckInputAgainstKeywords(const wchar_t* list, int mode, bool global);
    int GetReturnStatus();
    int GetReturnStatus(const upacket* packet, const wchar_t* text);
    static bool AddNumberedMessageToString(ZrString& message, int number);

    void ud_xset(int bits);
    static void ud_xset(upacket* packet, int bits);
    int ud_xtest(int bits) const;
    void ud_xclear(int bits);

    bool GetDUCSMode();

private:
    struct State;
    std::unique_ptr<State> m;

    int matchedStatus(const upacket& packet);
    int refuse(const upacket& packet, const wchar_t* text);
    bool askWhichKeyword(const wchar_t* list, bool takesText, const ZrString& candidates);
    int readKeyword(upacket& packet);
    bool keywordIsAccepted(ZrEdImpInputPointManager& manager, int result);
};

int CompareInputToKeyword(const wchar_t* a, const wchar_t* b, int n); // 0: equal; n < 0: whole texts

// While pushed, menus and scripts may use local names of keywords.
void suspendGlobcheckPush();
bool suspendGlobcheckPop();
extern bool globcheck;

// A lasso selection is being drawn.
bool zredIsLassoSelectionActive();
