#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/mesh/kxTMesh.h"
#include "cadcam/toolparts/solids/kxSolidDefinition.h"

/// Makes a larger or smaller solid definition of the same kind. A positive offset grows all kinds but the wire, which
/// it makes thinner. A mesh is offset by the simulation library kxVolumex, and stays as it is where that is missing.
/// What is done is told on the debug output.
///
/// A tool may refuse a part that has fallen into several pieces. It can't be swept with a revolved part that has
/// shrunk, because that begins above its z = 0.
class kxSolidDefinitionOffsetter
{
public:
    using SolidPointer = misc::kxAutoPointer<cadcam::kxSolidDefinition<double>>;

    /// Throws kxcadcamException for turning solids, for a wire of which nothing is left, and for a simulation library
    /// without a mesh offsetter.
    static SolidPointer Offset(const cadcam::kxSolidDefinition<double>& solid, double offset, double tolerance);

    class kxSolidDefinitionOffsetterVisitor : public cadcam::kxSolidDefinitionVisitorGetter<double>
    {
    public:
        kxSolidDefinitionOffsetterVisitor(double offset, double tolerance) : m_offset(offset), m_tolerance(tolerance) {}

        SolidPointer GetResult() const { return m_result; }

        void Visit(const cadcam::kxWireSolidDefinition<double>& wire) override;
        void Visit(const cadcam::kxContourTurningSolidDefinition<double>& solid) override;
        void Visit(const cadcam::kxTurningSolidDefinition<double>& solid) override;
        void Visit(const cadcam::kxMeshSolidDefinition<double>& solid) override;
        void Visit(const cadcam::kxExtrudedSolidDefinition<double>& solid) override;
        void Visit(const cadcam::kxRevolvedSolidDefinition<double>& solid) override;
        void Visit(const cadcam::kxSolidDefinition<double>& solid) override;

        /// Null when the library can't be loaded.
        static misc::kxAutoPointer<cadcam::kxTMesh<double>>
        OffsetMeshByVolumexMeshOffsetter(const cadcam::kxTMesh<double>& mesh, double offset, double tolerance);
        /// All outlines of the result follow each other in the one contour.
        static misc::kxAutoPointer<cadcam::kx2dContour<double>>
        OffsetExtrudedContour(const cadcam::kx2dContour<double>& contour, double offset);

    private:
        double m_offset;
        double m_tolerance;
        SolidPointer m_result;
    };
};
