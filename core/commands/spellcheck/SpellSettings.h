// What the user wants to have checked.
#pragma once

struct SpellSettings {
    enum Flag : unsigned {    // as they are kept in the profile
        ChecksDimensions = 1, // and notes with leaders
        ChecksAttributes = 2,
        ChecksReferences = 4, // texts of other drawings that this one shows
        IgnoresCapitalised = 8,
        IgnoresNumbers = 16, // words with digits
        IgnoresCapitals = 32,
        IgnoresMixedCase = 64,
        IgnoresSigns = 128 // words with other signs than an apostrophe
    };
    static constexpr unsigned allTexts = ChecksDimensions | ChecksAttributes | ChecksReferences;
    unsigned flags = ChecksDimensions | ChecksAttributes | IgnoresNumbers | IgnoresSigns;

    bool has(Flag flag) const { return flags & flag; }
    bool isChecked(Flag flag) const { return has(flag) == (flag <= ChecksReferences); } // or left out
    static SpellSettings load();                                                        // the profile's
    void save() const;
};
