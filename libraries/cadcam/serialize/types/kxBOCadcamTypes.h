#pragma once

#include "cadcam/moves/axes/kxAxesMove.h"
#include "cadcam/serialize/geometry/kxBOHelper.h"
#include "cadcam/serialize/types/StoredTypes.h"

#include <memory>
#include <type_traits>

namespace cadcam
{

class kxBOTools;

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
    /// As kxBOHelper's, for all meshes.
    void EndRecord(bool isKept);

    misc::kxBinOutputStream& operator<<(const kxTool& tool);
    misc::kxBinOutputStream& operator<<(const kxToolRecord& record);

    /// Without its compensation type. kxcadcamException 2637 for a plain kxCNCMove.
    misc::kxBinOutputStream& operator<<(const kxCNCMove& move);

    /// misc::kxIdxRangeException for a list, or a reported move's number, too large for the layout.
    misc::kxBinOutputStream& operator<<(const kxToolPath& toolPath);
    misc::kxBinOutputStream& operator<<(const kxTPPass& pass);
    misc::kxBinOutputStream& operator<<(const kxTPSlice& slice);
    misc::kxBinOutputStream& operator<<(const kxTPSection& section);
    misc::kxBinOutputStream& operator<<(const kxTPSectionFit& fit);
    misc::kxBinOutputStream& operator<<(const kxTPGenericAttributes<kxTPAttributeDeclarations>& attributes);

    misc::kxBinOutputStream& operator<<(const kxMoveReport& report);
    misc::kxBinOutputStream& operator<<(const kxMoveReport::ValuePair& part);
    misc::kxBinOutputStream& operator<<(const kxMoveReport::Marker&) { return m_stream; }
    template <int number>
    misc::kxBinOutputStream& operator<<(const kxMoveReport::Value<number>& part)
    {
        return m_basic << part.value;
    }

    /// kxcadcamException 2246 for an attribute of an unknown class.
    misc::kxBinOutputStream& operator<<(const kxExtendedMoveAttribute& attribute);
    misc::kxBinOutputStream& operator<<(const kxAxesMove& move);
    misc::kxBinOutputStream& operator<<(const misc::kxMemoryPoolList<kxAxesMove>& moves);

    misc::kxBinOutputStream& operator<<(const kxKnotVectorsUV& knots);
    /// For double, kxTPoint3d<double> and FourDoubles.
    template <class T>
    misc::kxBinOutputStream& operator<<(const kxValueMatrix<T>& matrix);

    misc::kxBinOutputStream& operator<<(const kx2dContour<double>& contour) { return m_geometry.WriteContour(contour); }
    misc::kxBinOutputStream& operator<<(const kx3dPolyLine<double>& polyLine);
    misc::kxBinOutputStream& operator<<(const kxCoordinateFrame3d& frame);
    misc::kxBinOutputStream& operator<<(const FourFlags& flags);

    /// For float and double.
    template <class T>
    misc::kxBinOutputStream& operator<<(const kxTPoint2d<T>& point);
    template <class T>
    misc::kxBinOutputStream& operator<<(const kxTPoint3d<T>& point)
    {
        return m_geometry.WritePoint3d(point);
    }
    misc::kxBinOutputStream& operator<<(const mathdef::kxTVector2<double>& pair);
    misc::kxBinOutputStream& operator<<(const FourDoubles& values);

    /// Units, and any other enumeration, as an int.
    template <class Enumeration, class = std::enable_if_t<std::is_enum_v<Enumeration>>>
    misc::kxBinOutputStream& operator<<(Enumeration value)
    {
        return m_basic << static_cast<int>(value);
    }
    /// For the signed enumeration that takes the width of a count.
    misc::kxBinOutputStream& WriteEnumerationAsCount(std::int32_t value) { return m_basic << std::int64_t(value); }

private:
    class kxBinMove;
    class kxBinTPSection;
    class kxBinTPSectionFit;
    class kxBinExtendedMoveAttributeVisitor;

    /// The size of a list of pointers, then their objects.
    template <class List>
    misc::kxBinOutputStream& WriteList(const List& list);
    void WriteMarkers(const kxToolPath& toolPath);
    void WriteMoveReports(const kxToolPath& toolPath);

    misc::kxBinOutputStream& m_stream;
    misc::kxBOBasicTypes m_basic;
    kxBOHelper m_geometry;
    bool m_shortLayout;
    std::shared_ptr<kxBOTools> m_tools; ///< made for the first tool
};

} // namespace cadcam
