// Places, sizes and rectangles on a screen: pixels, y down.
#pragma once

template <class T> struct ZrPoint {
    T x{}, y{};

    friend constexpr bool operator==(const ZrPoint&, const ZrPoint&) = default;
    friend constexpr ZrPoint operator+(ZrPoint a, ZrPoint b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr ZrPoint operator-(ZrPoint a, ZrPoint b) { return {a.x - b.x, a.y - b.y}; }
};

template <class T> struct ZrSize {
    T cx{}, cy{};

    friend constexpr bool operator==(const ZrSize&, const ZrSize&) = default;
};

// Half-open: right and bottom lie just outside.
template <class T> struct ZrRect {
    T left{}, top{}, right{}, bottom{};

    friend constexpr bool operator==(const ZrRect&, const ZrRect&) = default;
    constexpr T width() const { return right - left; }
    constexpr T height() const { return bottom - top; }
    constexpr ZrSize<T> size() const { return {width(), height()}; }
    constexpr ZrPoint<T> topLeft() const { return {left, top}; }
    constexpr bool isEmpty() const { return right <= left || bottom <= top; }
    constexpr bool contains(ZrPoint<T> point) const
    {
        return point.x >= left && point.x < right && point.y >= top && point.y < bottom;
    }
    constexpr ZrRect moved(ZrPoint<T> by) const
    {
        return {left + by.x, top + by.y, right + by.x, bottom + by.y};
    }
    constexpr ZrRect intersected(const ZrRect& other) const
    {
        return {left > other.left ? left : other.left, top > other.top ? top : other.top,
                right < other.right ? right : other.right, bottom < other.bottom ? bottom : other.bottom};
    }
};
