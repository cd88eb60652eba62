/*
 * Inverts matrices and builds the projections of a camera. InverseOfPlacement is the short way for
 * matrices that just place things; Inverse takes projections too. Both answer with zeros instead
 * of dividing by zero.
 */
#include "engine/rendering/Matrix.h"

namespace Pendra::Engine {

Matrix InverseOfPlacement(const Matrix& m) {
    const float3 x{m.columns[0][0], m.columns[0][1], m.columns[0][2]};
    const float3 y{m.columns[1][0], m.columns[1][1], m.columns[1][2]};
    const float3 z{m.columns[2][0], m.columns[2][1], m.columns[2][2]};
    const float3 position{m.columns[3][0], m.columns[3][1], m.columns[3][2]};

    const float determinant = Dot(x, Cross(y, z));
    const float scale = determinant != 0 ? 1 / determinant : 0;
    // Each row is perpendicular to two axes and scaled to give 1 with the third. For a scale of
    // (2, 4, 5) the determinant is 40 and Cross(y, z) is (20, 0, 0), so rowX is (0.5, 0, 0).
    const float3 rowX = Cross(y, z) * scale, rowY = Cross(z, x) * scale, rowZ = Cross(x, y) * scale;
    return {{{rowX.x, rowY.x, rowZ.x, 0},
             {rowX.y, rowY.y, rowZ.y, 0},
             {rowX.z, rowY.z, rowZ.z, 0},
             {-Dot(rowX, position), -Dot(rowY, position), -Dot(rowZ, position), 1}}};
}

Matrix Inverse(const Matrix& m) {
    // Gauss-Jordan on the columns, with the largest pivot of each row.
    Matrix left = m, right;
    for (int row = 0; row < 4; ++row) {
        int pivot = row;
        for (int column = row + 1; column < 4; ++column) {
            if (std::abs(left.columns[column][row]) > std::abs(left.columns[pivot][row])) pivot = column;
        }
        // No column left can fill this row, so the matrix has no inverse.
        if (left.columns[pivot][row] == 0) return Matrix{{{}, {}, {}, {}}};
        std::swap(left.columns[row], left.columns[pivot]);
        std::swap(right.columns[row], right.columns[pivot]);

        const float scale = 1 / left.columns[row][row];
        left.columns[row] *= scale;
        right.columns[row] *= scale;
        // Clears the row in the other columns. What turns left into the identity turns right,
        // which began as the identity, into the inverse.
        for (int column = 0; column < 4; ++column) {
            if (column == row) continue;
            const float factor = left.columns[column][row];
            left.columns[column] -= left.columns[row] * factor;
            right.columns[column] -= right.columns[row] * factor;
        }
    }
    return right;
}

float ViewSlope(float verticalFieldOfViewDegrees) {
    return std::tan(verticalFieldOfViewDegrees * 0.5f * 0.017453292519943295f);
}

Matrix Perspective(float verticalFieldOfViewDegrees, float aspect, float near, float far) {
    const float height = 1 / ViewSlope(verticalFieldOfViewDegrees);
    // With near 1 and far 3 the depth is 2: z = 1 gives (2 - 3) / 1 = -1, and z = 3 gives (6 - 3)
    // / 3 = 1.
    const float depth = (far + near) / (far - near);
    return {{{height / aspect, 0, 0, 0}, {0, height, 0, 0}, {0, 0, depth, 1}, {0, 0, -near * (1 + depth), 0}}};
}

Matrix Orthographic(float halfWidth, float halfHeight, float near, float far) {
    return {{{1 / halfWidth, 0, 0, 0},
             {0, 1 / halfHeight, 0, 0},
             {0, 0, 2 / (far - near), 0},
             {0, 0, -(far + near) / (far - near), 1}}};
}

}  // namespace Pendra::Engine
