#include "engine/core/Mat4.h"

#include "engine/core/Quaternion.h"

#include <numbers>

using namespace engine;

namespace {

constexpr float PI = std::numbers::pi_v<float>;

void expectNear(const Vec3& actual, const Vec3& expected, float tolerance = 1e-5f) {
    EXPECT_NEAR(actual.x, expected.x, tolerance);
    EXPECT_NEAR(actual.y, expected.y, tolerance);
    EXPECT_NEAR(actual.z, expected.z, tolerance);
}

void expectNear(const Mat4& actual, const Mat4& expected, float tolerance = 1e-5f) {
    for (int i = 0; i < 16; ++i)
        EXPECT_NEAR(actual.m[i], expected.m[i], tolerance) << "element " << i;
}

Vec3 transformPoint(const Mat4& matrix, const Vec3& point) {
    Vec3 result;
    matrix.transformVector(point.x, point.y, point.z, 1, &result);
    return result;
}

/// Where a point ends on the screen, from -1 to 1, after the division by depth.
Vec3 project(const Mat4& projection, const Vec3& point) {
    Vec4 clip;
    projection.transformVector(Vec4(point.x, point.y, point.z, 1), &clip);
    return Vec3(clip.x, clip.y, clip.z) / clip.w;
}

Mat4 makeTransform(const Vec3& translation, const Quaternion& rotation, const Vec3& scale) {
    Mat4 matrix;
    matrix.translate(translation.x, translation.y, translation.z);
    Mat4 turn;
    Mat4::createRotation(rotation, &turn);
    matrix.multiply(turn);
    Mat4 stretch;
    stretch.m[0] = scale.x;
    stretch.m[5] = scale.y;
    stretch.m[10] = scale.z;
    return matrix * stretch;
}

} // namespace

TEST(Mat4, ProductsApplyTheRightFactorFirst) {
    Mat4 move;
    Mat4::createTranslation(10, 0, 0, &move);
    Mat4 turn;
    Mat4::createRotation(Quaternion(Vec3(0, 0, 2), PI / 2), &turn);

    expectNear(transformPoint(move * turn, {1, 0, 0}), {10, 1, 0});
    expectNear(transformPoint(turn * move, {1, 0, 0}), {0, 11, 0});

    // The target may be either factor.
    const Mat4 expected = move * turn;
    Mat4 left = move;
    Mat4::multiply(left, turn, &left);
    EXPECT_EQ(left, expected);
    Mat4 right = turn;
    Mat4::multiply(move, right, &right);
    EXPECT_EQ(right, expected);

    // All sixteen elements take part, told apart by their own values.
    Mat4 counted;
    for (int i = 0; i < 16; ++i)
        counted.m[i] = static_cast<float>(i + 1);
    Mat4 transposed = counted;
    transposed.transpose();
    const float product[16] = {276, 304, 332, 360, 304, 336, 368, 400, 332, 368, 404, 440, 360, 400, 440, 480};
    EXPECT_EQ(counted * transposed, Mat4(product));
}

TEST(Mat4, OnlyPointsAreTranslated) {
    Mat4 matrix;
    matrix.translate(1, 2, 3);
    matrix.m[3] = 9; // would change the fourth component, which is dropped
    EXPECT_EQ(transformPoint(matrix, {1, 1, 1}), Vec3(2, 3, 4));
    Vec3 direction;
    matrix.transformVector(Vec3(1, 1, 1), &direction);
    EXPECT_EQ(direction, Vec3(1, 1, 1));
    Vec4 full(1, 1, 1, 1);
    matrix.transformVector(&full);
    EXPECT_EQ(full, Vec4(2, 3, 4, 10));
}

TEST(Mat4, InverseTakesTheTransformBack) {
    const Mat4 matrix = makeTransform({5, -6, 7}, Quaternion(Vec3(1, 2, 3), 0.7f), {2, 3, -0.5f});
    EXPECT_NEAR(matrix.determinant(), -3, 1e-4f);
    expectNear(matrix * matrix.getInverse(), Mat4::IDENTITY);

    Mat4 perspective;
    Mat4::createPerspective(60, 0.5f, 10, 1000, &perspective);
    expectNear(perspective.getInverse() * perspective, Mat4::IDENTITY);

    Mat4 singular = matrix;
    singular.m[1] = singular.m[5] = singular.m[9] = singular.m[13] = 0;
    const Mat4 before = singular;
    EXPECT_FALSE(singular.inverse());
    EXPECT_EQ(singular, before);
    EXPECT_EQ(singular.getInverse(), before);
}

TEST(Mat4, DecomposesWhatItWasMadeOf) {
    // Half turns about each axis have no trace to divide by.
    const Quaternion rotations[] = {
        {}, {{1, 2, 3}, 0.7f}, {{1, 0, 0}, PI}, {{0, 1, 0}, PI}, {{0, 0, 1}, PI}, {{-3, 1, 0.5f}, 3.0f},
    };
    for (const Quaternion& rotation : rotations) {
        for (const Vec3& scale : {Vec3(2, 3, 4), Vec3(2, 3, -4)}) {
            SCOPED_TRACE(testing::Message() << rotation.x << ' ' << rotation.y << ' ' << rotation.z << ' ' << scale.z);
            Vec3 actualScale;
            Quaternion actualRotation;
            Vec3 translation;
            const Mat4 matrix = makeTransform({5, 6, 7}, rotation, scale);
            ASSERT_TRUE(matrix.decompose(&actualScale, &actualRotation, &translation));
            expectNear(actualScale, scale);
            EXPECT_EQ(translation, Vec3(5, 6, 7));
            // A quaternion and its negative are one rotation, so the rebuilt matrices are compared.
            // Rotations of nearly half a turn lose a few digits.
            expectNear(makeTransform(translation, actualRotation, actualScale), matrix, 1e-4f);
        }
    }
}

TEST(Mat4, AFlattenedMatrixHasNoRotation) {
    const Mat4 flat = makeTransform({1, 2, 3}, {}, {1, 0, 1});
    Vec3 scale;
    Vec3 translation;
    EXPECT_TRUE(flat.decompose(&scale, nullptr, &translation));
    EXPECT_EQ(scale, Vec3(1, 0, 1));
    Quaternion rotation(1, 2, 3, 4);
    EXPECT_FALSE(flat.getRotation(&rotation));
    EXPECT_EQ(rotation, Quaternion(1, 2, 3, 4));
}

TEST(Mat4, ProjectionsMapTheirVolumeToTheUnitCube) {
    Mat4 orthographic;
    Mat4::createOrthographic(0, 640, 0, 1138, -1024, 1024, &orthographic);
    expectNear(project(orthographic, {0, 0, 1024}), {-1, -1, -1});
    expectNear(project(orthographic, {640, 1138, -1024}), {1, 1, 1});

    Mat4 perspective;
    Mat4::createPerspective(90, 2, 10, 1000, &perspective);
    expectNear(project(perspective, {20, 10, -10}), {1, 1, -1});
    expectNear(project(perspective, {-2000, -1000, -1000}), {-1, -1, 1});

    const Mat4 before = perspective;
    Mat4::createPerspective(180, 2, 10, 1000, &perspective);
    EXPECT_EQ(perspective, before);
}

TEST(Mat4, LookingAtATargetPutsItAheadOfTheEye) {
    Mat4 view;
    Mat4::createLookAt(Vec3(10, 20, 30), Vec3(10, 20, 25), Vec3(0, 5, 0), &view);
    expectNear(transformPoint(view, {10, 20, 30}), {0, 0, 0});
    expectNear(transformPoint(view, {10, 20, 25}), {0, 0, -5});
    expectNear(transformPoint(view, {11, 22, 30}), {1, 2, 0});

    Mat4::createLookAt(0, 0, 0, 3, 0, 0, 0, 1, 0, &view);
    expectNear(transformPoint(view, {3, 1, 0}), {0, 1, -3});
}
