#pragma once

// While one lives a text is edited in its place: keys and the pointer are for it.
class TextEditingScope
{
public:
    TextEditingScope() { ++count; }
    ~TextEditingScope() { --count; }
    TextEditingScope(const TextEditingScope&) = delete;
    TextEditingScope& operator=(const TextEditingScope&) = delete;
    static bool isActive() { return count > 0; }

private:
    static inline int count = 0;
};
