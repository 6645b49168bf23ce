#pragma once

#include "misc/errors/kxcadcamException.h"

#include <vector>

namespace cadcam
{

/// A table of values, row by row. A count of 0 throws kxcadcamException 2350 and changes nothing.
template <class T>
class kxValueMatrix
{
public:
    kxValueMatrix(std::size_t rowCount, std::size_t columnCount) { Resize(rowCount, columnCount); }

    /// New values are zero.
    void Resize(std::size_t rowCount, std::size_t columnCount)
    {
        if (rowCount == 0 || columnCount == 0)
            throw kxcadcamException(kxcadcamException::emptyMatrix);
        m_rows.resize(rowCount);
        for (std::vector<T>& row : m_rows)
            row.resize(columnCount);
    }

    std::size_t GetRowCount() const { return m_rows.size(); }
    std::size_t GetColumnCount() const { return m_rows.front().size(); }
    /// The index isn't checked. Leave the row as long as it is.
    std::vector<T>& operator[](std::size_t row) { return m_rows[row]; }
    const std::vector<T>& operator[](std::size_t row) const { return m_rows[row]; }

private:
    std::vector<std::vector<T>> m_rows;
};

} // namespace cadcam
