#pragma once

#include "cadcam/serialize/geometry/kxBOHelper.h"

#include <memory>

namespace cadcam
{

class kxBOTools;
class kxTool;
class kxToolRecord;

/// Writes the values of the machining model to a binary stream, for kxBICadcamTypes2 to read as the
/// newest version. Every write returns the stream. One that fails throws and leaves a partial record.
class kxBOCadcamTypes
{
public:
    /// The stream must outlive the writer.
    kxBOCadcamTypes(misc::kxBinOutputStream& stream, bool shortLayout);
    kxBOCadcamTypes(const kxBOCadcamTypes&) = delete;

    /// For the meshes and shapes of the same stream.
    kxBOHelper& GetGeometryWriter() { return m_geometry; }

    misc::kxBinOutputStream& operator<<(measures::Units units);
    misc::kxBinOutputStream& operator<<(const kx2dContour<double>& contour) { return m_geometry.WriteContour(contour); }
    misc::kxBinOutputStream& operator<<(const kxTool& tool);
    misc::kxBinOutputStream& operator<<(const kxToolRecord& record);

private:
    misc::kxBinOutputStream& m_stream;
    misc::kxBOBasicTypes m_basic;
    kxBOHelper m_geometry;
    bool m_shortLayout;
    std::shared_ptr<kxBOTools> m_tools; ///< made for the first tool
};

} // namespace cadcam
