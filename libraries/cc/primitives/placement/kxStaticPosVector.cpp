/*
 * Cuts a move into steps of equal duration and checks a primitive at rest at their ends. The step
 * count follows from the distance between the origins alone, so a turn on the spot gets one step
 * and two samples.
 */
#include "cc/primitives/placement/kxStaticPosVector.h"

namespace cc
{

namespace
{

constexpr int mostSteps = 1000000;

} // namespace

int GetMotionSampleCount(const kxFrameMove& move, double stepLength)
{
    // Adding one before the fraction is dropped keeps the steps short enough: a distance of 10
    // with a step length of 3 gives 4.33, so 4 steps of 2.5. The negated test below also refuses
    // NaN.
    const double count = (move.GetEnd().GetOrigin() - move.GetStart().GetOrigin()).Length() / stepLength + 1.0;
    if (!(count >= 1.0 && count <= mostSteps))
        throw kxcollCoreException(kxcollCoreException::splitOverflow);
    return static_cast<int>(count);
}

kxStaticPosVector SampleMotionFrames(const kxFrameMove& move, int steps)
{
    if (steps < 1 || steps > mostSteps)
        throw kxcollCoreException(kxcollCoreException::splitOverflow);
    kxStaticPosVector frames;
    frames.reserve(steps + 1);
    for (int i = 0; i <= steps; ++i)
        frames.push_back(move.GetFrameAt(static_cast<double>(i) / steps));
    return frames;
}

kxCheckRes CheckTriangleAlongMotionBySampling(kxCollPrimitiveGeo& primitive, const collTri& triangle,
                                              const kxFrameMove& move, double stepLength)
{
    const int steps = GetMotionSampleCount(move, stepLength);
    const kxStaticPosVector frames = SampleMotionFrames(move, steps);
    kxCheckRes result;
    for (int i = 0; i <= steps; ++i)
    {
        primitive.SetPosition(frames[i]);
        const double t = static_cast<double>(i) / steps;
        // The first free sample after a contact ends the search, so a later second contact isn't
        // part of the result.
        if (primitive.CheckTriangle(triangle).collides)
            result.AddContact(t, t);
        else if (result.collides)
            break;
    }
    return result;
}

} // namespace cc
