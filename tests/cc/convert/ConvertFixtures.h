/*
 * Builds the primitives, parts and settings that the conversion tests share, and checks results in
 * two ways. ExpectPieces compares type, heights and radii one by one and in order, while the
 * Contains overloads ask whether a point lies in the material, whatever primitives make it up. A
 * point is a radius and a height, so one half plane stands for the whole body of revolution. Tests
 * pick from MakeAllKinds by index and put a single primitive into a vector of its own with Single.
 */
#pragma once

#include "cc/convert/tool/kxCollTool.h"
#include "cc/primitives/kxCollPrimitiveTypeTeller.h"
#include "cc/primitives/shapes/OffsetMode.h"
#include "support/Exceptions.h"
#include "support/SectionOracle.h"

inline constexpr measures::Units metric = measures::Units::METRIC;
inline const cc::kxTolerance fineTolerance(metric, 0.001);

/// What tests say of a primitive. A round end counts with the largest radius.
struct Piece
{
    cc::kxCollPrimitiveType type;
    double bottom;
    double top;
    double bottomRadius;
    double topRadius;
};

inline void ExpectPieces(const cc::kxPrimitiveVector& primitives, const std::vector<Piece>& expected)
{
    // A wrong count ends this helper before the loop can index past the shorter list, but the
    // calling test runs on.
    ASSERT_EQ(primitives.GetSize(), expected.size());
    for (std::size_t i = 0; i < expected.size(); ++i)
    {
        SCOPED_TRACE(i);
        EXPECT_EQ(cc::GetPrimitiveType(primitives[i]), expected[i].type);
        EXPECT_NEAR(primitives[i].GetBottomHeight(), expected[i].bottom, 1e-5);
        EXPECT_NEAR(primitives[i].GetTopHeight(), expected[i].top, 1e-5);
        EXPECT_NEAR(primitives[i].GetBottomRadius(), expected[i].bottomRadius, 1e-5);
        EXPECT_NEAR(primitives[i].GetTopRadius(), expected[i].topRadius, 1e-5);
    }
}

inline cc::kxCollToolPart MakePart(const cc::kxPrimitiveVector& primitives)
{
    cc::kxCollToolPart part(primitives.GetTolerance(), true);
    part.Append(primitives);
    return part;
}

inline bool Contains(const cc::kxCollToolPart& part, const Section::Point& point)
{
    return std::ranges::any_of(part.vectors, [&](const auto& vector) { return Contains(vector, point); });
}

inline bool Contains(const cc::kxCollTool& tool, const Section::Point& point)
{
    return std::ranges::any_of(tool.GetParts(), [&](const auto* part) { return Contains(*part, point); });
}

/// All parts but the extender, offset alike.
inline cc::kxCollToolSettings MakeSettings(const cc::kxOffsetTriple& offsets)
{
    const cc::kxCollToolPartSettings part(fineTolerance, offsets, true);
    return {part, part, part, part, {fineTolerance, offsets, false}, 0.0, true};
}

inline cc::kxCollToolSettings MakeSettings(double offset)
{
    return MakeSettings({offset, offset, offset});
}

/// One primitive of every kind but the mesh, from height 1 upwards.
inline cc::kxPrimitiveVector MakeAllKinds()
{
    const cc::ArcProfile barrel = cc::ArcProfile::OfBarrel(3.0, 4.0, 12.0, 16.0);
    cc::kxPrimitiveVector kinds(fineTolerance);
    // Tests rely on the positions: 0 is the cylinder from height 1 to 31, 3 the torus, whose 5 is
    // its outermost radius and 2 that of its tube. Inserting a kind in between would shift the
    // indices used elsewhere.
    kinds.AddCylinder(2.0, 30.0, 1.0, cc::OffsetMode::FreeEnds);
    kinds.AddCone(1.0, 3.0, 4.0, 1.0, cc::OffsetMode::CoveredEnds);
    kinds.AddSphere(1.5, 1.0);
    kinds.AddTorus(5.0, 2.0, 1.0);
    kinds.AddBarrel(barrel, 1.0);
    kinds.AddBarrelAdvanced(barrel, 1.0);
    kinds.AddTruncatedSphere(3.0, 1.0, {0.5, 2.5, cc::OffsetMode::CoveredEnds});
    kinds.AddTruncatedTorus(6.0, 2.0, 1.0, {0.5, 3.5, cc::OffsetMode::FreeEnds});
    kinds.AddTruncatedBarrel(barrel, 1.0, {1.0, 9.0, cc::OffsetMode::CoveredEnds});
    kinds.AddTruncatedBarrelAdvanced(barrel, 1.0, {1.0, 4.0, cc::OffsetMode::CoveredEnds});
    kinds.AddCone(6.0, 7.0, 5.0, 1.0, cc::OffsetMode::FreeEnds);
    kinds.AddInteriorCone(3.0, 4.0, 5.0);
    kinds.AddLens(8.0, 5.0, 1.0, cc::LensMode::TipWithCorner, 1.0, 0.0, 20.0);
    return kinds;
}

inline cc::kxPrimitiveVector Single(const cc::kxCollPrimitiveGeo& primitive)
{
    cc::kxPrimitiveVector single(fineTolerance);
    // The new vector gets a clone, so the primitive stays with the vector it came from.
    single.Add(primitive.Clone());
    return single;
}
