// Requests to zoom and pan that come from outside of the command line: scroll bars, gestures, other programs.
// The newest one counts. Whoever waits for input next carries it out.
#pragma once

struct PixelRect;
class ZrGeVector2d;
class ZrViewport;

// One serves the whole process. Places are units of the sheet on which the viewport's picture is kept; rows
// go up.
class CPkZoom
{
public:
    // To a part of the sheet, moved back onto it where it went over an edge.
    void ZorvBigZoom(int x0, int y0, int x1, int y1);
    // To a part of the window in pixels. What lies beyond the sheet needs a regeneration; where that isn't
    // possible now, it ends with the sheet.
    void ZorvZoom(const PixelRect& window);
    void ZorvPanLogical(int dx, int dy);
    void ZorvPan(const ZrGeVector2d& way); // of what is seen, in display coordinates

    // Hands the request over once. False: there is none, or its viewport is gone.
    bool GetZoomParams(short& viewport, int& x0, int& y0, int& x1, int& y1);

private:
    friend CPkZoom* GetPkZoomObj(ZrViewport* viewport);

    void DoZoom();
    ZrViewport* viewport() const; // null: it is gone, or another drawing is in front

    const void* m_document = nullptr;
    short m_number = 0;
    int m_x0 = 0, m_y0 = 0, m_x1 = 0, m_y1 = 0;
    bool m_isReady = false;
};

CPkZoom* GetPkZoomObj(ZrViewport* viewport); // its next request is meant for that one
bool get_zoom_params(short& viewport, int& x0, int& y0, int& x1, int& y1);
bool check_zoom(); // a request waits; until it is acknowledged
void acknowledge_zoom();

void pkzoom();                               // carries out what waits
void pkzoom(int x1, int y1, int x2, int y2); // the current viewport shows these pixels, at once
