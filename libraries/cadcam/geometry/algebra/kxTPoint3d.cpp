/*
 * Holds the parts of the spatial vector that need matrices, text, exceptions or the debug channel,
 * so that its header can do without them. Matrix products overwrite the point in place, which
 * makes the order of reading and writing matter.
 */
#include "cadcam/geometry/algebra/kxTPoint3d.h"

#include "cadcam/debug/kxDebugExtWindowChannel.h"
#include "cadcam/geometry/algebra/kxMatrix.h"
#include "misc/errors/kxcadcamException.h"
#include "misc/text/NumberText.h"

namespace cadcam
{

// Serves the plane vectors as well as the spatial ones.
void ThrowNullVectorNormalization()
{
    throw kxcadcamException(kxcadcamException::cannotNormalizeNullVector);
}

void ThrowCoordinateIndexOutOfBounds()
{
    throw kxcadcamException(kxcadcamException::coordinateIndexOutOfBounds);
}

template <class T>
void kxTPoint3d<T>::SnapToZero(T tolerance)
{
    for (T* coordinate : {&x, &y, &z})
        if (std::abs(*coordinate) <= tolerance)
            *coordinate = 0;
}

template <class T>
kxTPoint3d<T> kxTPoint3d<T>::GetOrthogonal() const
{
    // The candidate's dot product with n cancels term by term, so it is perpendicular without a
    // choice of axis; (0, 0, 1) gives (1, 0, 0).
    const kxTPoint3d n = GetNormalized();
    const kxTPoint3d candidate(n.z * n.z - n.x * n.y, n.x * n.x - n.y * n.z, n.y * n.y - n.x * n.z);
    // Near (1, 1, 1) the candidate is rounding noise that points anywhere.
    if (candidate.SquaredLength() > T(1e-3))
        return candidate.GetNormalized();
    // Equal components shrink the candidate to nothing, but there n.x and n.z are far from 0, so
    // this vector has a length.
    return kxTPoint3d(n.z, 0, -n.x).GetNormalized();
}

template <class T>
misc::kxstring kxTPoint3d<T>::ToString(unsigned short precision) const
{
    return L"(" + misc::ToString(x, precision) + L", " + misc::ToString(y, precision) + L", " +
           misc::ToString(z, precision) + L")";
}

template <class T>
void kxTPoint3d<T>::DebugDraw() const
{
    debugTools::SendPoint(kxTPoint3d<float>(*this));
}

// All three sums are complete before the assignment, so each reads the old coordinates.
template <class T>
void kxTPoint3d<T>::Multiply3x3(const kxMatrix<T, 3, 3>& m)
{
    *this = {m(0, 0) * x + m(0, 1) * y + m(0, 2) * z, m(1, 0) * x + m(1, 1) * y + m(1, 2) * z,
             m(2, 0) * x + m(2, 1) * y + m(2, 2) * z};
}

template <class T>
void kxTPoint3d<T>::Multiply3x3AndTranslate(const kxMatrix<T, 3, 3>& matrix, const kxTPoint3d& translation)
{
    // The translation may be this very point.
    const kxTPoint3d offset = translation;
    Multiply3x3(matrix);
    *this += offset;
}

template <class T>
void kxTPoint3d<T>::Transform(const kxMatrix<T, 4, 4>& m, bool isVector)
{
    const T weight = isVector ? T(0) : T(1);
    // Has to be computed before the assignment below replaces the coordinates. For a placement it
    // is 1 and the division is skipped.
    const T newWeight = m(3, 0) * x + m(3, 1) * y + m(3, 2) * z + m(3, 3) * weight;
    *this = {m(0, 0) * x + m(0, 1) * y + m(0, 2) * z + m(0, 3) * weight,
             m(1, 0) * x + m(1, 1) * y + m(1, 2) * z + m(1, 3) * weight,
             m(2, 0) * x + m(2, 1) * y + m(2, 2) * z + m(2, 3) * weight};
    if (!isVector && newWeight != 1)
        *this /= newWeight;
}

template struct kxTPoint3d<float>;
template struct kxTPoint3d<double>;

} // namespace cadcam
