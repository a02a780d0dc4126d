// What a distance that the user shows means as a factor: against half the longest side of what is scaled,
// so that objects first stay as they are. A typed number is the factor itself.
#pragma once

class SSet;

class ScaleHelper
{
public:
    explicit ScaleHelper(const SSet& objects);

    double referenceLength() const { return m_reference; }
    void resetReferenceLength() { m_reference = 1; } // distances count as they are

    double convertToRelativeScaleFactor(double value, bool isTyped) const
    {
        return isTyped ? value : value / m_reference;
    }

private:
    double m_reference = 1;
};
