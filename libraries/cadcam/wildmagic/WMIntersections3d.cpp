#include "cadcam/wildmagic/WMIntersections3d.h"

#include <libwildmagic/Wm5IntrLine3Box3.h>
#include <libwildmagic/Wm5IntrSegment3Box3.h>

namespace WMAdapter
{

namespace
{

template <class T>
Wm5::Vector3<T> ToWmVector3(const cadcam::kxTPoint3d<T>& vector)
{
    return {vector.x, vector.y, vector.z};
}

template <class T>
Wm5::Box3<T> ToWmBox3(const cadcam::kx3dBoundingBox<T>& box)
{
    return {ToWmVector3((box.min + box.max) / T(2)),
            Wm5::Vector3<T>::UNIT_X,
            Wm5::Vector3<T>::UNIT_Y,
            Wm5::Vector3<T>::UNIT_Z,
            box.GetSizeX() / 2,
            box.GetSizeY() / 2,
            box.GetSizeZ() / 2};
}

template <class Intersector, class T>
IntersectionResult3d<T> Find(Intersector intersector, T)
{
    intersector.Find();
    IntersectionResult3d<T> result;
    result.kind = intersector.GetQuantity();
    for (int i = 0; i < result.kind; ++i)
    {
        const Wm5::Vector3<T>& point = intersector.GetPoint(i);
        result.points.emplace_back(point[0], point[1], point[2]);
    }
    return result;
}

} // namespace

template <class T>
IntersectionResult3d<T> IntersectLineWithBox(const cadcam::kx3dLine<T>& line, const cadcam::kx3dBoundingBox<T>& box,
                                             bool isSegment)
{
    const Wm5::Box3<T> wmBox = ToWmBox3(box);
    const cadcam::kxTPoint3d<T>& start = line.GetStartPoint();
    const cadcam::kxTPoint3d<T>& end = line.GetEndPoint();
    if (isSegment)
    {
        const Wm5::Segment3<T> segment(ToWmVector3(start), ToWmVector3(end));
        return Find(Wm5::IntrSegment3Box3<T>(segment, wmBox, true), T());
    }
    const Wm5::Line3<T> wmLine(ToWmVector3(start), ToWmVector3((end - start).GetNormalized()));
    return Find(Wm5::IntrLine3Box3<T>(wmLine, wmBox), T());
}

template IntersectionResult3d<float> IntersectLineWithBox(const cadcam::kx3dLine<float>&,
                                                          const cadcam::kx3dBoundingBox<float>&, bool);
template IntersectionResult3d<double> IntersectLineWithBox(const cadcam::kx3dLine<double>&,
                                                           const cadcam::kx3dBoundingBox<double>&, bool);

} // namespace WMAdapter
