#pragma once

#include "cadcam/toolparts/solids/kxSolidExtractor.h"

namespace cadcam
{

/// A cutting wire: a cylinder on the tool axis from 0 to its length, or without end both ways. No value is checked.
template <class T>
class kxWireSolidDefinition : public kxSolidKind<kxWireSolidDefinition<T>, T>
{
public:
    static constexpr SolidKind kind = SolidKind::Wire;

    /// Infinite, with diameter and length 0.
    explicit kxWireSolidDefinition(measures::Units units) : kxWireSolidDefinition(0, 0, units, true) {}
    kxWireSolidDefinition(T diameter, T length, measures::Units units, bool infinite);

    bool operator==(const kxWireSolidDefinition& other) const;

    T GetDiameter() const { return m_diameter; }
    T GetLength() const { return m_length; }
    bool IsInfinite() const { return m_infinite; }

    kx3dBoundingBox<T>& GetBoundingBox(kx3dBoundingBox<T>& box) const override;

private:
    void Scale(measures::Units units, const double& factor) override;

    T m_diameter;
    T m_length;
    bool m_infinite;
};

template <class T>
using kxWireSolidExtractor = kxSolidExtractor<kxWireSolidDefinition, T>;

extern template class kxWireSolidDefinition<float>;
extern template class kxWireSolidDefinition<double>;

} // namespace cadcam
