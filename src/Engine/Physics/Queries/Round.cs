namespace Vantrel.Engine;

/// <summary>Balls and capsules as triangles, for those who know nothing rounder.</summary>
internal static class Round
{
    private const int Rings = 8;
    private const int Sides = 16;

    /// <param name="half">From the middle to the centre of one cap; zero for a ball.</param>
    public static void Triangulate(List<Vector3> corners, Vector3 center, float radius, Vector3 half)
    {
        Quaternion turn = half.X > 0 ? Turn.Euler(0, 0, -90) : half.Z > 0 ? Turn.Euler(90, 0, 0) : Quaternion.Identity;
        for (int ring = 0; ring < Rings; ring++)
        {
            for (int side = 0; side < Sides; side++)
            {
                Vector3 a = Point(ring, side), b = Point(ring, side + 1), c = Point(ring + 1, side), d = Point(ring + 1, side + 1);
                if (ring > 0)
                    corners.AddRange([a, b, c]);
                if (ring < Rings - 1)
                    corners.AddRange([b, d, c]);
            }
        }

        Vector3 Point(int ring, int side)
        {
            (float sinDown, float cosDown) = MathF.SinCos(MathF.PI * ring / Rings);
            (float sin, float cos) = MathF.SinCos(2 * MathF.PI * (side % Sides) / Sides);
            Vector3 onBall = Vector3.Transform(new Vector3(sinDown * cos, cosDown, sinDown * sin) * radius, turn);
            return center + onBall + (ring <= Rings / 2 ? half : -half);
        }
    }
}
