#pragma once

// While this lives, the current viewport also has the lines that its faces hide: searches find them, though
// nobody sees them. Nothing happens where all is shown.
class LinesBehindFaces
{
public:
    LinesBehindFaces();
    ~LinesBehindFaces();
    LinesBehindFaces(const LinesBehindFaces&) = delete;
    LinesBehindFaces& operator=(const LinesBehindFaces&) = delete;

private:
    const bool m_wereHidden;
};
