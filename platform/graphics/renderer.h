// Pictures that the device hands out, and the canvas on which others may add to them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

struct MR_Int_XY {
    int x = 0, y = 0;
};

struct MR_Int_Rectangle {
    int x1 = 0, y1 = 0, x2 = -1, y2 = -1; // both ends inside
};

// 0x00RRGGBB, row 0 is the lowest one.
class MR_Image_Data
{
public:
    static constexpr int Colours32 = 2; // the one format that is made

    MR_Image_Data(int width, int height)
        : m_width(width), m_height(height),
          m_pixels(static_cast<std::size_t>(width) * static_cast<std::size_t>(height))
    {
    }
    int width() const { return m_width; }
    int height() const { return m_height; }
    int format() const { return Colours32; }
    std::uint32_t* row(int y)
    {
        return &m_pixels[static_cast<std::size_t>(y) * static_cast<std::size_t>(m_width)];
    }
    const std::uint32_t* row(int y) const { return const_cast<MR_Image_Data*>(this)->row(y); }

private:
    int m_width, m_height;
    std::vector<std::uint32_t> m_pixels;
};

class MR_Renderer
{
public:
    explicit MR_Renderer(MR_Image_Data& image) : m_image(image) {}
    int width() const { return m_image.width(); }
    int height() const { return m_image.height(); }
    std::uint32_t* row(int y) const { return m_image.row(y); }

private:
    MR_Image_Data& m_image;
};

// A small picture of what the display keeps. The caller frees it with DeleteGenericBmpPreviewClass.
class GenericBmpPreview
{
public:
    explicit GenericBmpPreview(MR_Image_Data image) : m_image(std::move(image)) {}
    const MR_Image_Data& image() const { return m_image; }
    std::vector<unsigned char> bitmap() const; // a packed bitmap: header, then rows of 24 bits a pixel

private:
    MR_Image_Data m_image;
};

void DeleteGenericBmpPreviewClass(GenericBmpPreview* preview);
