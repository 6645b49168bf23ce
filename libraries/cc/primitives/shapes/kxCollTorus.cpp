/*
 * Turns outer and corner radius into the kernel's disc and ball radii: 10 and 2 give a disc of 8,
 * a ball of 2 and a height of 4.
 */
#include "cc/primitives/shapes/kxCollTorus.h"

#include "cc/prof/shapes/Torus.h"

namespace cc
{

kxCollTorus::kxCollTorus(double axialPosition, double outerRadius, double cornerRadius, const kxTolerance& tolerance)
    : kxCollKind(
          axialPosition, axialPosition + 2.0 * cornerRadius, tolerance,
          TranslateKernelFailures(
              [&] { return std::make_shared<prof::Torus>(outerRadius - cornerRadius, cornerRadius, axialPosition); })),
      m_majorRadius(outerRadius - cornerRadius), m_minorRadius(cornerRadius)
{
}

} // namespace cc
