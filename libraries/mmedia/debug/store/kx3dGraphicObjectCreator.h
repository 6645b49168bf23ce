#pragma once

#include "cadcam/geometry/shapes/kx3dShape.h"
#include "cadcam/geometry/space/kx3dGeometry.h"
#include "cadcam/geometry/space/kxTOrderedPntCloud.h"
#include "cadcam/mesh/kxTMesh.h"
#include "mmedia/scene/objects/kx3dGraphicObject.h"

#include <variant>

namespace mmedia
{

/// Makes the graphic object that shows an object of the model, whatever its family. Set the object, let it accept the
/// creator, and take the result, which shares it. T is float.
template <class T>
class kx3dGraphicObjectCreator : public cadcam::kx3dObjectVisitor<T>
{
public:
    /// A kxAutoPointer can't be cast down, so the object is kept as one of its family.
    using Source = std::variant<kxAutoPointer<cadcam::kx3dShape<T>>, kxAutoPointer<cadcam::kxTMesh<T>>,
                                kxAutoPointer<cadcam::kxTOrderedPntCloud<T>>, kxAutoPointer<cadcam::kx3dGeometry<T>>>;

    void SetObject(Source object) { m_source = std::move(object); }
    const kxAutoPointer<kx3dGraphicObject>& GetResult() const { return m_result; }

    /// The argument only tells the family. Where the object that was set is of another, they call VisitUnknown.
    void Visit(const cadcam::kx3dShape<T>& shape) override;
    void Visit(const cadcam::kxTMesh<T>& mesh) override;
    void Visit(const cadcam::kxTOrderedPntCloud<T>& cloud) override;
    void Visit(const cadcam::kx3dGeometry<T>& geometry) override;
    /// Throws "Unknown object".
    [[noreturn]] void VisitUnknown() const;

private:
    template <class Family>
    kxAutoPointer<Family> GetSource() const;

    Source m_source;
    kxAutoPointer<kx3dGraphicObject> m_result;
};

extern template class kx3dGraphicObjectCreator<float>;

} // namespace mmedia
