/*
 * Scales dash patterns, and keeps what happened to layers in two tables indexed by layer number,
 * which grow together and so have the same length.
 */
#include "graphics/words.h"

const VrelLineType VrelLineType::None;

const std::vector<double>& VrelLineType::dashes() const
{
    static const std::vector<double> none;
    return m_dashes ? *m_dashes : none;
}

VrelLineType VrelLineType::doScale(double factor) const
{
    if (isSolid())
        return {};
    // Copies of a line type share their dashes, so a copy of the list is scaled.
    auto scaled = *m_dashes;
    for (auto& dash : scaled)
        dash *= factor;
    return VrelLineType(std::move(scaled));
}

void LayerChanges::set(int layer, Code code, int weightIndex)
{
    const auto index = static_cast<std::size_t>(layer);
    if (m_codes.size() <= index) {
        // Layers passed over get zeros, which read as NoChange: setting layer 5 first makes six
        // entries.
        m_codes.resize(index + 1);
        m_weights.resize(index + 1);
    }
    m_codes[index] = code;
    m_weights[index] = static_cast<std::uint8_t>(weightIndex);
}

LayerChanges::Code LayerChanges::code(int layer) const
{
    const auto index = static_cast<std::size_t>(layer);
    return index < m_codes.size() ? static_cast<Code>(m_codes[index]) : NoChange;
}

int LayerChanges::weightIndex(int layer) const
{
    const auto index = static_cast<std::size_t>(layer);
    return index < m_weights.size() ? m_weights[index] : 0;
}
