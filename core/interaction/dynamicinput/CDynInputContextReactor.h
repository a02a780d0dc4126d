// Which kinds of answers a document waits for: requests stand inside each other, as a distance asks for its
// points.
#pragma once

#include <array>
#include <utility>

#include "dynamicinput/field_codes.h"
#include "requests/ZrEdInputPointManager.h"

// Listens to the begin and end of requests and keeps a counter for each kind. When a distance asks
// for a point, both are open, and the end of the point leaves Distance open. From the open kinds
// comes the value type; a derived class can exchange the counters and is told when the last
// request has closed.
class CDynInputContextReactor : public ZrEdInputContextReactor
{
public:
    // Each kind is a single bit, so kinds can be joined in a mask, and the bit's position is the
    // index of its counter. Colour, 2048, is bit 11 and uses the last of the 12 counters: another
    // kind needs a longer array here and in CDynInputState.
    enum InputType : unsigned {
        Point = 1,
        Angle = 2,
        Distance = 4,
        Orientation = 8,
        Factor = 16,
        Integer = 32,
        Keyword = 64,
        Selection = 128,
        String = 256,
        Real = 512,
        Drag = 1024,
        Colour = 2048
    };

    unsigned getInputType() const; // all that are open
    ZrDynInput::DiValueType valueType() const
    {
        // The override holds only while a request is open. Otherwise the mask is 0, which gives
        // NoValue whatever was set.
        return mapInputTypeToValueType(m_override && getInputType() ? m_override : getInputType());
    }
    // What requests are taken for; 0: as they are.
    void setOverrideType(unsigned types) { m_override = types; }
    static ZrDynInput::DiValueType mapInputTypeToValueType(unsigned modes);

protected:
    using OpenRequests = std::array<int, 12>; // how many of each kind
    // Hands back the old counters, so that a caller can start from zero and put them back later.
    // It doesn't call requestHasEnded, even if the new counters are all zero.
    OpenRequests exchangeOpen(const OpenRequests& open) { return std::exchange(m_open, open); }
    virtual void requestHasEnded() {} // and no other one is open

private:
    void push(InputType type);
    void pop(InputType type);

    void beginGetPoint(const ZrGePoint3d*, Text, int, Text) override { push(Point); }
    // The status isn't looked at: a cancelled request must lower its counter too, or the kind
    // would stay open.
    void endGetPoint(Status, const ZrGePoint3d&, const Text&) override { pop(Point); }
    void beginGetAngle(const ZrGePoint3d*, Text, int, Text) override { push(Angle); }
    void endGetAngle(Status, double&, const Text&) override { pop(Angle); }
    void beginGetDistance(const ZrGePoint3d*, Text, int, Text) override { push(Distance); }
    void endGetDistance(Status, double&, const Text&) override { pop(Distance); }
    void beginGetOrientation(const ZrGePoint3d*, Text, int, Text) override { push(Orientation); }
    void endGetOrientation(Status, double&, const Text&) override { pop(Orientation); }
    void beginGetScaleFactor(const ZrGePoint3d*, Text, int, Text) override { push(Factor); }
    void endGetScaleFactor(Status, double&, const Text&) override { pop(Factor); }
    void beginGetString(Text, int) override { push(String); }
    void endGetString(Status, wchar_t*) override { pop(String); }
    void beginGetKeyword(Text, int, Text) override { push(Keyword); }
    void endGetKeyword(Status, const Text&) override { pop(Keyword); }
    void beginGetInteger(const int*, Text, int, Text) override { push(Integer); }
    void endGetInteger(Status, int&, const Text&) override { pop(Integer); }
    void beginGetColor(const ZrCmColor*, Text, int, Text) override { push(Colour); }
    void endGetColor(Status, const ZrCmColor&, const Text&) override { pop(Colour); }
    void beginGetReal(const double*, Text, int, Text) override { push(Real); }
    void endGetReal(Status, double&, const Text&) override { pop(Real); }
    // The three ways to select share one counter, so Selection stays open until the outermost of
    // them has ended.
    void beginEntsel(Text, int, Text) override { push(Selection); }
    void endEntsel(Status, ZrDbObjectId&, ZrGePoint3d&, const Text&) override { pop(Selection); }
    void beginNentsel(Text, bool, int, Text) override { push(Selection); }
    void endNentsel(Status, ZrDbObjectId, const ZrGePoint3d&, const ZrGeMatrix3d&, const resbuf*,
                    const Text&) override
    {
        pop(Selection);
    }
    void beginSSGet(Text, int, Text, Text, const ZrArray<ZrGePoint3d>&, const resbuf*) override
    {
        push(Selection);
    }
    void endSSGet(Status, const ZrArray<ZrDbObjectId>&) override { pop(Selection); }
    void beginDragSequence(Text) override { push(Drag); }
    void endDragSequence(Status, ZrGePoint3d&, ZrGeVector3d&) override { pop(Drag); }

    OpenRequests m_open{};
    unsigned m_override = 0;
};
