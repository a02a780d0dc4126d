// The values of a request beside the pointer: the point as coordinates, or as distance and angle from the
// last one. What the user types there is held when he goes on to the next box, and reaches the command as if
// typed at its prompt.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "dynamicinput/CDynInputContextReactor.h"
#include "dynamicinput/CZrDynInput.h"
#include "dynamicinput/CZrDynInputData.h"
#include "dynamicinput/private/TypedLine.h"
#include "dynamicinput/private/TypedWords.h"
#include "geometry/points.h"
#include "graphics/window.h"
#include "imaging/image.h"
#include "requests/upacket.h"
#include "runtime/ZrPoint.h"

struct InputBox;
class OverlayPicture;
class ZrViewport;

// One for each document.
class CZrPointerInput : public CZrDynInput, private CDynInputContextReactor
{
public:
    CZrPointerInput();
    ~CZrPointerInput() override;
    static CZrPointerInput* current(); // null: DYNMODE has it off

    bool isEnabled() const override;
    bool isVisible() const override { return m_picture != nullptr; }
    const std::vector<CZrDynInputData>& fields() const { return m_fields; }
    const CZrDynInputData* focal() const; // that takes what is typed; null: none

    void setupDynamicInput(upacket* request, bool) override;
    // Held values keep the local point to themselves.
    void applyConstraints(double* point) override;
    bool hasConstraints() const override;
    ZrString heldAnswer() const override;
    bool hide() override;
    void setErrorMessage(const wchar_t* text) override; // until the next answer to the same question
    void questionIsAnswered() override;
    void forget() override { reset(); }
    bool refresh() override;

    void saveState(CDynInputState* state) override;
    void restoreState(CDynInputState* state) override;

    bool onExternalKeyDown(unsigned key) override;
    bool onExternalChar(unsigned character) override;
    // The pixel counts from the lower left corner of the window.
    bool onPress(const ZrPoint<int>& pixel); // true: it was meant for a box or an option
    void onMove(const ZrPoint<int>& pixel);  // the option under the pointer stands out
    // From what the coordinates count: users choose it by a menu, too. None: there are no boxes for them.
    ZrDynInput::DiCoordModifier offeredModifier() const;
    void setModifier(ZrDynInput::DiCoordModifier modifier);
    // What was typed into a size goes on as coordinates, until the request ends.
    bool takeOver(const ZrString& text, wchar_t character);
    // To the command, which reads by itself what only begins as a number. False: it wouldn't.
    bool passOn(const ZrString& text);
    bool acceptOption(); // that the user has chosen from the list; false: none
    bool hasTakenOver() const { return m_hasTakenOver; }
    using CDynInputContextReactor::setOverrideType;
    void showMessages(bool on); // about commands that nobody knows
    // A size that isn't as long as the way to the pointer, such as a height, or a radius where a place is
    // asked for. Empty: it is. Local numbers.
    using Measure = std::function<double(const ZrGePoint3d& pointer)>;
    static void measureBy(Measure size); // in the current document, also while boxes are off
    std::optional<double> measuredAt(const ZrGePoint3d& pointer) const; // none: by the way to the pointer
    ZrDynInput::DiValueType expected() const { return valueType(); }    // by the request, also without boxes
    bool isAskedForPoint() const { return m_request && valueType() == ZrDynInput::PointValue; }
    bool isAskedForDistance() const { return m_request && valueType() == ZrDynInput::DistanceValue; }
    void send(const ZrString& text); // as if typed at the prompt

    // What a click at a local point gives where an angle is asked for, as it is typed.
    struct Turn {
        double typed = 0;
        bool isClockwise = false;
    };
    Turn turnTo(const ZrGePoint3d& point) const;

    bool getInputWndContents(ZrString& text) const; // as it would be typed; false: the user has typed nothing

private:
    enum class Separator { None, Comma, Angle };

    void requestHasEnded() override;
    void reset();
    void rebuild();
    void paint();
    ZrGePoint3d placeBesideSizes(const ZrViewport& viewport, const Imvel::Image& boxes) const;
    InputBox questionBox() const; // the prompt, or why the answer was refused
    InputBox fieldBox(std::size_t index) const;
    std::vector<InputBox> boxesBelow() const;
    void showWords(); // that go to the command line
    void show(const ZrGePoint3d& place, Imvel::Image image);

    bool isBesideSizes() const;
    bool isCartesian() const;
    bool isRelative() const;
    std::size_t fieldCount() const;
    bool asks(unsigned wish) const; // InputExtended
    bool asksSlope() const;
    double shownInBox(std::size_t index) const;
    ZrString textToSend(std::size_t index) const;
    ZrString liveText(std::size_t index) const;
    bool isMeasured() const;
    bool showsMeasure() const;
    ZrGePoint3d counted(const ZrGePoint3d& local) const;
    ZrGePoint3d localFrom(const ZrGePoint3d& counted) const;
    ZrGePoint3d base() const; // as counted
    ZrString signs() const;   // that say so
    void addSign(ZrDynInput::DiCoordModifier sign);
    bool dropSign(); // false: there is none
    std::optional<double> held(std::size_t index) const;
    ZrGeVector3d heldWay(ZrGeVector3d way) const;

    bool typeCharacter(wchar_t character);
    bool goOnAfter(wchar_t separator);
    void becomePlace();
    bool hold(); // what is typed in the focal box. False: it is no value
    bool moveFocus(int step);
    bool accept();
    bool edit(unsigned key);
    bool stepThroughOptions(int step);
    int optionAt(const ZrPoint<int>& pixel) const; // below 0: none

    std::optional<upacket> m_request; // as it was at the last sample
    std::vector<CZrDynInputData> m_fields;
    std::size_t m_focal = 0;
    TypedLine m_line; // in the focal box
    ZrDynInput::DiCoordModifier m_modifier = ZrDynInput::NoModifier;
    bool m_isWorldWay = false; // "@*"
    Separator m_separator = Separator::None;
    bool m_hasThird = false;         // a comma has asked for it
    std::vector<ZrString> m_options; // of the prompt, while they are shown
    ZrString m_error, m_refusingPrompt;
    int m_option = -1;
    bool m_hasChosen = false; // one of them
    bool m_showsMessages = true;
    ZrGePoint3d m_point; // local
    bool m_hasBase = false;
    bool m_hasTakenOver = false;
    Measure m_measure;
    TypedWords m_words{[this] { showWords(); }};
    ZrPoint<int> m_pointer{-1, -1}; // pixels of the window, from its lower left corner
    bool m_isAlongWay = false;      // the one box takes a distance along the way that the pointer follows
    std::unique_ptr<OverlayPicture> m_picture;
    short m_window = 0;                                   // the number of its viewport
    ZrGePoint3d m_place;                                  // of the picture, in display coordinates
    std::vector<PixelRect> m_fieldPlaces, m_optionPlaces; // in it
};
