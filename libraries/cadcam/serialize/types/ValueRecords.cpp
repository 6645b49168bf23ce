// Points, knots, matrices and the other small values.

#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "cadcam/serialize/BasicValues.h"
#include "cadcam/serialize/types/kxBICadcamTypes.h"
#include "cadcam/serialize/types/kxBOCadcamTypes.h"
#include "cadcam/serialize/types/kxKnotVectorsUV.h"
#include "cadcam/serialize/types/kxValueMatrix.h"
#include "cadcam/transform/kxCoordinateFrame3d.h"

namespace cadcam
{

using misc::kxBinInputStream;
using misc::kxBinOutputStream;

namespace
{

/// The matrix gets its size only when all its values have come.
template <class T>
void ReadMatrix(misc::kxBIBasicTypes& in, kxValueMatrix<T>& matrix)
{
    // Rows come first, then columns: 2 and 3 are followed by six values, the first three of which
    // form row 0.
    const std::uint64_t rowCount = in.ReadSize();
    const std::uint64_t columnCount = in.ReadSize();
    std::vector<std::vector<T>> rows;
    // With no columns a row takes nothing from the stream, so a large row count would only pile up
    // empty rows; the loop is skipped instead.
    while (columnCount > 0 && rows.size() < rowCount)
        rows.push_back(ReadValues<T>(in, columnCount));
    // Throws if either count is 0, so the loop below never reaches for rows that weren't read.
    matrix.Resize(rowCount, columnCount);
    for (std::size_t row = 0; row < rowCount; ++row)
        matrix[row] = std::move(rows[row]);
}

} // namespace

// m_basic and m_geometry share the stream and the switches, so each goes on where the other
// stopped and reads counts and characters in the same form.
kxBICadcamTypes::kxBICadcamTypes(kxBinInputStream& stream, std::uint32_t version, bool shortLayout,
                                 LostDataList* lostData, bool wideCharacters, bool longSizes)
    : m_stream(stream), m_basic(stream, shortLayout, wideCharacters, longSizes),
      m_geometry(stream, version, shortLayout, wideCharacters, longSizes), m_version(version), m_lostData(lostData)
{
    CheckBinaryVersion(version);
}

// The layout is also kept here because WriteList derives its size limit from it.
kxBOCadcamTypes::kxBOCadcamTypes(kxBinOutputStream& stream, bool shortLayout)
    : m_stream(stream), m_basic(stream, shortLayout), m_geometry(stream, shortLayout), m_shortLayout(shortLayout)
{
}

kxBinInputStream& kxBICadcamTypes2::ReadUnits(measures::Units& units)
{
    ReadField(m_basic, units);
    return m_stream;
}

// Points

kxBinInputStream& kxBICadcamTypes::ReadDoublePair(kxTPoint2d<double>& pair)
{
    ReadField(m_basic, pair);
    return m_stream;
}

template <class T>
kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxTPoint2d<T>& point)
{
    WriteField(m_basic, point);
    return m_stream;
}

// The operator's template is defined in this source file, so other files can link only to the
// types instantiated here; a further type needs its own line.
template kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxTPoint2d<float>&);
template kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxTPoint2d<double>&);

kxBinInputStream& kxBICadcamTypes::ReadDoublePair2(mathdef::kxTVector2<double>& pair)
{
    ReadFields(m_basic, pair[0], pair[1]);
    return m_stream;
}

kxBinOutputStream& kxBOCadcamTypes::operator<<(const mathdef::kxTVector2<double>& pair)
{
    WriteFields(m_basic, pair[0], pair[1]);
    return m_stream;
}

kxBinInputStream& kxBICadcamTypes::ReadFourDoubles(FourDoubles& values)
{
    ReadField(m_basic, values);
    return m_stream;
}

kxBinOutputStream& kxBOCadcamTypes::operator<<(const FourDoubles& values)
{
    WriteField(m_basic, values);
    return m_stream;
}

kxBinInputStream& kxBICadcamTypes2::ReadPolyLine3d(kx3dPolyLine<double>& polyLine)
{
    // The old points go before the first read, so a read that fails leaves the points that came
    // until then.
    polyLine.GetPoints().clear();
    // The count is that of the stored points: if the second of 3 repeats the first, all 3 are read
    // and 2 are kept.
    for (std::uint64_t count = m_basic.ReadSize(); count > 0; --count)
        AddPointIfDistinct(polyLine, ReadValue<kxTPoint3d<double>>(m_basic));
    return m_stream;
}

kxBinOutputStream& kxBOCadcamTypes::operator<<(const kx3dPolyLine<double>& polyLine)
{
    WriteField(m_basic, polyLine.GetPoints());
    return m_stream;
}

kxBinInputStream& kxBICadcamTypes2::ReadFourPoints(kxCoordinateFrame3d& frame)
{
    // Read into locals first, so the frame changes only when all four points have come.
    kxTPoint3d<double> origin, x, y, z;
    ReadFields(m_basic, origin, x, y, z);
    frame = {origin, x, y, z};
    return m_stream;
}

kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxCoordinateFrame3d& frame)
{
    WriteFields(m_basic, frame.GetOrigin(), frame.GetXAxis(), frame.GetYAxis(), frame.GetZAxis());
    return m_stream;
}

// Flags

kxBinInputStream& kxBICadcamTypes2::ReadFourFlags(FourFlags& flags)
{
    // The stored order is third, first, fourth, second, not that of the struct. With only first
    // set, the record is false, true, false, false.
    ReadFields(m_basic, flags.third, flags.first, flags.fourth, flags.second);
    return m_stream;
}

kxBinOutputStream& kxBOCadcamTypes::operator<<(const FourFlags& flags)
{
    // Must keep the same order as ReadFourFlags; the four values are alike, so a swap would go
    // unnoticed when read.
    WriteFields(m_basic, flags.third, flags.first, flags.fourth, flags.second);
    return m_stream;
}

// Knots and matrices: both counts, then the values

kxBinInputStream& kxBICadcamTypes::ReadKnotVectorsUV(kxKnotVectorsUV& knots)
{
    // Both counts stand before the first knot, so a 0 in either is refused before any knot is
    // read.
    const std::uint64_t uCount = m_basic.ReadSize();
    const std::uint64_t vCount = m_basic.ReadSize();
    if (uCount == 0 || vCount == 0)
        throw kxcadcamException(kxcadcamException::emptyKnotVectors);
    // The knots go into local vectors first; if the stream fails here, the caller's object still
    // has its old sizes and values.
    const std::vector<double> u = ReadValues<double>(m_basic, uCount);
    const std::vector<double> v = ReadValues<double>(m_basic, vCount);

    // Must precede the setters, which throw for an index outside the current size.
    knots.Resize(uCount, vCount);
    for (std::size_t i = 0; i < uCount; ++i)
        knots.SetU(i, u[i]);
    for (std::size_t i = 0; i < vCount; ++i)
        knots.SetV(i, v[i]);
    return m_stream;
}

kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxKnotVectorsUV& knots)
{
    WriteCount(m_basic, knots.GetUCount());
    WriteCount(m_basic, knots.GetVCount());
    // All u knots, then all v knots, without a further count between them, since ReadKnotVectorsUV
    // already has both.
    for (const std::vector<double>& direction : {knots.GetUKnots(), knots.GetVKnots()})
        for (const double knot : direction)
            m_basic << knot;
    return m_stream;
}

kxBinInputStream& kxBICadcamTypes::ReadDoubleMatrix(kxValueMatrix<double>& matrix)
{
    ReadMatrix(m_basic, matrix);
    return m_stream;
}

kxBinInputStream& kxBICadcamTypes::ReadPointMatrix(kxValueMatrix<kxTPoint3d<double>>& matrix)
{
    ReadMatrix(m_basic, matrix);
    return m_stream;
}

kxBinInputStream& kxBICadcamTypes::ReadFourDoublesMatrix(kxValueMatrix<FourDoubles>& matrix)
{
    ReadMatrix(m_basic, matrix);
    return m_stream;
}

template <class T>
kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxValueMatrix<T>& matrix)
{
    WriteCount(m_basic, matrix.GetRowCount());
    WriteCount(m_basic, matrix.GetColumnCount());
    // Rows carry no length of their own, and the column count is that of the first row. A row of
    // another length would shift every value after it for ReadMatrix.
    for (std::size_t row = 0; row < matrix.GetRowCount(); ++row)
        for (const T& value : matrix[row])
            WriteField(m_basic, value);
    return m_stream;
}

// One line for each matrix type that the reader has a method for; the template is defined only in
// this source file.
template kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxValueMatrix<double>&);
template kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxValueMatrix<kxTPoint3d<double>>&);
template kxBinOutputStream& kxBOCadcamTypes::operator<<(const kxValueMatrix<FourDoubles>&);

} // namespace cadcam
