/*
 * Checks the helpers that build, interpolate, repair and classify 4x4 placement matrices. The
 * typed tests run with float and double, draw random input from a fixed seed so that a failure can
 * be repeated, and compare within a tolerance that depends on the type. ExpectRigid carries their
 * common check, while the two MatrixTests use hand-made matrices with known answers. Degenerate
 * input, such as a zero direction or a singular matrix, is expected to be refused with an
 * exception.
 */
#include "cadcam/transform/MatrixProperties.h"
#include "cadcam/transform/PlacementInterpolation.h"
#include "support/Exceptions.h"
#include "support/Placements.h"

#include <algorithm>

using namespace cadcam;

namespace
{

using Matrix = kxMatrix<double, 4, 4>;

Matrix MakeDiagonal(double x, double y, double z, double w = 1)
{
    return Matrix({x, 0, 0, 0, 0, y, 0, 0, 0, 0, z, 0, 0, 0, 0, w});
}

// The rotation part times its transpose gives the identity for orthonormal axes, mirrored ones
// included. The determinant tells them apart: it is 1 for a rotation and -1 for a mirror.
template <class T>
void ExpectRigid(const kxMatrix<T, 4, 4>& matrix, double tolerance)
{
    kxMatrix<T, 4, 4> transposed = GetRotationPart(matrix);
    transposed.Transpose();
    const auto product = GetRotationPart(matrix) * transposed;
    for (std::size_t i = 0; i < 16; ++i)
        EXPECT_NEAR(product[i], (kxMatrix<T, 4, 4>()[i]), tolerance);
    EXPECT_NEAR(matrix.GetDeterminant(), 1, tolerance);
}

} // namespace

template <class T>
class PlacementTest : public testing::Test
{
protected:
    static constexpr double tolerance = std::is_same_v<T, float> ? 5e-6 : 5e-12;
    Random m_random{71};
};
using Precisions = testing::Types<float, double>;
TYPED_TEST_SUITE(PlacementTest, Precisions);

TYPED_TEST(PlacementTest, RotationCarriesOneDirectionOntoTheOther)
{
    using T = TypeParam;
    for (int i = 0; i < 3000; ++i)
    {
        // A third of the pairs nearly parallel, a third nearly opposite.
        const auto source = this->m_random.template Direction3d<T>();
        // The nudge is 1e-17 to 1 long. At the short end it can vanish in the sum with the source,
        // which makes the pair exactly parallel or opposite and leaves no cross product to take an
        // axis from.
        const auto nudge = this->m_random.template Direction3d<T>() * T(std::pow(10, this->m_random.Number(-17, 0)));
        const auto target = i % 3 == 0   ? this->m_random.template Direction3d<T>()
                            : i % 3 == 1 ? (source + nudge).GetNormalized()
                                         : (nudge - source).GetNormalized();
        const auto translation = this->m_random.template Point3d<T>(10);
        const auto matrix = MakeVectorToVectorRotation(target, source, translation);
        ExpectRigid(matrix, this->tolerance);
        auto turned = source;
        // With true the translation has to stay out, since the result is compared with a pure
        // direction.
        turned.Transform(matrix, true);
        EXPECT_LE((turned - target).Length(), this->tolerance);
        EXPECT_EQ(GetTranslation(matrix), translation);

        kxMatrix<T, 4, 4> toZ, fromZ;
        CalculateRotationToZAxis(target * T(3), toZ, fromZ);
        kxTPoint3d<T> axis(0, 0, 1);
        axis.Transform(fromZ);
        EXPECT_LE((axis - target).Length(), this->tolerance);
        axis.Transform(toZ);
        EXPECT_LE((axis - kxTPoint3d<T>(0, 0, 1)).Length(), this->tolerance);
    }
    kxMatrix<T, 4, 4> toZ, fromZ;
    EXPECT_MESSAGE(CalculateRotationToZAxis<T>({}, toZ, fromZ), L"Unable to calculate rotation axis");
    EXPECT_CODE((MakeVectorToVectorRotation<T>({0, 0, 1}, {}, {})), 2189);
}

TYPED_TEST(PlacementTest, InterpolationGivesEveryStep)
{
    using T = TypeParam;
    for (int i = 0; i < 300; ++i)
    {
        const auto start = MakeRandomPlacement<T>(this->m_random, 100);
        // Half turns, and steps in which the axes vanish, among them.
        const auto turn = MakeRotationMatrix(this->m_random.Flip() ? this->m_random.template Direction3d<T>()
                                                                   : kxTPoint3d<T>(0, 1, 0),
                                             this->m_random.Flip() ? 180 : this->m_random.Number(0, 180));
        // Multiplied from the right, the turn acts in the axes of the start placement. The product
        // keeps the start's translation until the next line replaces it.
        auto end = start * turn;
        SetTranslation(end, this->m_random.template Point3d<T>(100));

        const int steps = this->m_random.Integer(1, 20);
        const auto placements = InterpolatePlacements(start, end, steps);
        // Both ends count: 4 steps give 5 placements, at 0, 1/4, 1/2, 3/4 and 1 of the way.
        ASSERT_EQ(placements.size(), steps + 1u);
        for (int k = 0; k <= steps; ++k)
        {
            ExpectRigid(placements[k], this->tolerance);
            const auto expected =
                GetTranslation(start) + (GetTranslation(end) - GetTranslation(start)) * (T(k) / steps);
            EXPECT_LE((GetTranslation(placements[k]) - expected).Length(), this->tolerance * 100);
        }
        EXPECT_TRUE(AreMatricesEqual(placements.front(), start));
        EXPECT_FALSE(HasDifferentRotation(placements.back(), end));
        EXPECT_EQ(GetTranslation(placements.back()), GetTranslation(end));
    }
    EXPECT_EQ((InterpolatePlacements<T>({}, {}, 0).size()), 1u);
}

TYPED_TEST(PlacementTest, OrthonormalizingRepairsAPlacement)
{
    using T = TypeParam;
    for (int i = 0; i < 300; ++i)
    {
        const bool mirrored = this->m_random.Flip();
        const auto placement = MakeRandomPlacement<T>(this->m_random, 10, mirrored);
        // The nine elements bent below are the 3x3 rotation part. Elements 3, 7 and 11 hold the
        // translation and 12 to 15 the bottom row, and these stay untouched.
        auto bent = placement;
        for (std::size_t element : {0, 1, 2, 4, 5, 6, 8, 9, 10})
            bent[element] += T(this->m_random.Number(-1e-3, 1e-3));
        const auto repaired = Orthonormalize(bent);
        EXPECT_TRUE(IsIsometry(repaired));
        EXPECT_EQ(IsNotRigidMotion(repaired), mirrored);
        for (std::size_t element = 0; element < 16; ++element)
            EXPECT_NEAR(repaired[element], placement[element], 5e-3);
        // Mirrored placements are left out because ExpectRigid demands a determinant of 1.
        if (!mirrored)
            ExpectRigid(GetRigidPart(bent), this->tolerance);
    }
    // The third column is zero, so there is no third axis left to repair.
    EXPECT_MESSAGE((Orthonormalize(kxMatrix<T, 4, 4>({1, 0, 0, 0, 0, 1, 0, 0, 1, 1, 0, 0, 0, 0, 0, 1}))),
                   L"The homogenous matrix is bad.");
}

TEST(MatrixTests, TellWhatAMatrixDoes)
{
    const Matrix shift = MakeTranslationMatrix<double>({1, 2, 3});
    const Matrix turn = shift * MakeRotationMatrix<double>({0, 0, 1}, 30);
    Matrix bottom;
    bottom[12] = 1e-5;
    // HasRotation asks whether the 3x3 part differs from the identity, so a mirror and a scaling
    // count as rotating. A weight of 2 gives the same answers as the identity, but 1e-5 in the
    // bottom row already ends the isometry.
    const struct
    {
        const char* name;
        Matrix matrix;
        bool rotates, isometry, rigid;
    } cases[] = {{"identity", {}, false, true, true},
                 {"translation", shift, false, true, true},
                 {"rotation", turn, true, true, true},
                 {"mirror", MakeDiagonal(1, 1, -1), true, true, false},
                 {"scaling", MakeDiagonal(1.001, 1.001, 1.001), true, false, false},
                 {"weight", MakeDiagonal(1, 1, 1, 2), false, true, true},
                 {"projection", bottom, false, false, false}};
    for (const auto& test : cases)
    {
        EXPECT_EQ(HasRotation(test.matrix), test.rotates) << test.name;
        EXPECT_EQ(IsIsometry(test.matrix), test.isometry) << test.name;
        EXPECT_EQ(IsNotRigidMotion(test.matrix), !test.rigid) << test.name;
    }
    EXPECT_FALSE(HasDifferentRotation(shift, Matrix()));
    EXPECT_FALSE(AreMatricesEqual(shift, Matrix()));
}

TEST(MatrixTests, FindPermutedAxes)
{
    // The sevens show that a refused matrix leaves the output as it was.
    std::array<std::int32_t, 3> axes{7, 7, 7};
    EXPECT_FALSE(IsAxisPermutation(MakeRotationMatrix<double>({0, 0, 1}, 45), axes));
    EXPECT_FALSE(IsAxisPermutation(MakeDiagonal(1, 1, 0), axes));
    EXPECT_FALSE(IsAxisPermutation(Matrix({1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}), axes));
    EXPECT_EQ(axes, (std::array<std::int32_t, 3>{7, 7, 7}));
    EXPECT_TRUE(IsAxisPermutation(MakeRotationMatrix<double>({0, 0, 1}, 90), axes));
    // An entry names the signed axis, counted from 1, onto which the axis at its position is
    // carried: the quarter turn takes x to +y and y to -x, hence 2 and -1.
    EXPECT_EQ(axes, (std::array<std::int32_t, 3>{2, -1, 3}));
    EXPECT_TRUE(IsAxisPermutation(MakeDiagonal(-1, 1, 1), axes));
    EXPECT_EQ(axes, (std::array<std::int32_t, 3>{-1, 2, 3}));
}
