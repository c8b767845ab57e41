using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Bakes a layer of noise into a texture that repeats without a seam.</summary>
public static class CloudNoise
{
    /// <summary>Standard deviation to which the noise of shapes is scaled. Shaders rely on it.</summary>
    private const float Spread = 0.19f;

    /// <summary>
    /// A flat texture in which each value is equally frequent (histogram equalisation), so that a threshold covers just its fraction of the sky.
    /// </summary>
    public static Texture Coverage(string name, CloudNoiseSpec spec, int size)
    {
        float[] values = Sample(spec, size, depth: 1, seed: 0), sorted = [.. values.Order()];
        return RawTexture.Flat(name, Describe(size, 1, PixelFormat.R8),
            (x, y) => new Vector4(spec.IsConstant ? 0.5f : (float)Array.BinarySearch(sorted, values[y * size + x]) / values.Length));
    }

    /// <summary>A texture of noise around 0.5. Curl noise has three channels, one for each axis; all other kinds have one.</summary>
    /// <param name="depth">1 for a flat texture.</param>
    public static Texture Shape(string name, CloudNoiseSpec spec, int size, int depth)
    {
        bool isCurl = spec.type == ECloudNoiseType.Curl;
        float[][] channels = [.. Enumerable.Range(0, isCurl ? 3 : 1).Select(seed => Centred(Sample(spec, size, depth, seed)))];
        return RawTexture.Of(name, Describe(size, depth, isCurl ? PixelFormat.Rgba8 : PixelFormat.R8),
            (x, y, z) => isCurl ? new Vector4(Curl(x, y, z) * size / (8 * spec.scale.X) + new Vector3(0.5f), 1) : new Vector4(Value(0, x, y, z)));

        float Value(int channel, int x, int y, int z) => channels[channel][(Wrap(z, depth) * size + Wrap(y, size)) * size + Wrap(x, size)];

        Vector3 Curl(int x, int y, int z)
        {
            return new Vector3(Slope(2, 0, 1, 0) - Slope(1, 0, 0, 1), Slope(0, 0, 0, 1) - Slope(2, 1, 0, 0), Slope(1, 1, 0, 0) - Slope(0, 0, 1, 0));

            float Slope(int channel, int dx, int dy, int dz) => Value(channel, x + dx, y + dy, z + dz) - Value(channel, x - dx, y - dy, z - dz);
        }
    }

    /// <summary>Weighted mean of all octaves at a position; about 0.5 on average.</summary>
    public static float At(in CloudNoiseSpec spec, Vector3 place, bool isFlat, int seed = 0)
    {
        float sum = 0, total = 0, strength = 1, fineness = 1;
        for (int octave = 0; octave < spec.octaves && !spec.IsConstant; octave++, strength *= spec.octaveMultiplier, fineness *= spec.octaveScale)
        {
            // Whole numbers of cells, or the texture would not tile.
            Vector2 cells = Vector2.Max(Vector2.Round(spec.scale * fineness), Vector2.One);
            var grid = new Grid((int)cells.X, (int)cells.Y, isFlat ? 1 : (int)cells.X, seed * 31 + octave);
            Vector3 at = (place + spec.offset) * new Vector3(grid.X, grid.Y, grid.Z);
            sum += strength * spec.type switch
            {
                ECloudNoiseType.Value => grid.Smooth(at, hasSlopes: false),
                ECloudNoiseType.Worley => grid.Nearest(at),
                ECloudNoiseType.InverseWorley => 1 - grid.Nearest(at),
                ECloudNoiseType.PerlinWorley => (grid.Smooth(at, hasSlopes: true) * 1.3f + 0.85f - grid.Nearest(at)) / 2,
                ECloudNoiseType.PerlinWorley2 => 2 * grid.Smooth(at, hasSlopes: true) * (1 - grid.Nearest(at)),
                _ => grid.Smooth(at, hasSlopes: true)
            };
            total += strength;
        }

        return total > 0 ? sum / total : 0.5f;
    }

    private static TextureInfo Describe(int size, int depth, PixelFormat format) =>
        new(size, size, format) { Shape = depth > 1 ? TextureShape.Volume : TextureShape.Flat, Layers = depth, MipCount = int.Log2(size) + 1, Filter = TextureFilter.Mipmaps };

    private static float[] Sample(CloudNoiseSpec spec, int size, int depth, int seed)
    {
        float[] values = new float[size * size * depth];
        Parallel.For(0, size * depth, row =>
        {
            for (int x = 0; x < size; x++)
                values[row * size + x] = At(spec, new Vector3((float)x / size, (float)(row % size) / size, (float)(row / size) / depth), depth == 1, seed);
        });
        return values;
    }

    private static float[] Centred(float[] values)
    {
        float mean = values.Average(), spread = Sqrt(values.Average(value => (value - mean) * (value - mean)));
        return [.. values.Select(value => 0.5f + (value - mean) * Spread / Max(spread, 1e-6f))];
    }

    private static int Wrap(int number, int count) => (number % count + count) % count;

    /// <summary>Lattice that repeats after this number of cells along each axis. With one cell along Z, the noise is flat.</summary>
    private readonly record struct Grid(int X, int Y, int Z, int Seed)
    {
        /// <summary>Perlin noise with slopes, value noise without.</summary>
        public float Smooth(Vector3 at, bool hasSlopes)
        {
            (int x, int y, int z) = ((int)Floor(at.X), (int)Floor(at.Y), (int)Floor(at.Z));
            Vector3 within = at - new Vector3(x, y, z), eased = within * within * (new Vector3(3) - 2 * within);
            float sum = 0;
            for (int i = 0; i < 8; i++)
            {
                var corner = new Vector3(i & 1, i >> 1 & 1, i >> 2);
                Vector3 random = Random(x + (i & 1), y + (i >> 1 & 1), z + (i >> 2)), share = Vector3.Abs(Vector3.One - corner - eased);
                sum += share.X * share.Y * share.Z * (hasSlopes ? 0.5f + Vector3.Dot(random * 2 - Vector3.One, within - corner) : random.X);
            }

            return sum;
        }

        /// <summary>Worley noise: the distance to the nearest feature point.</summary>
        public float Nearest(Vector3 at)
        {
            (int x, int y, int z) = ((int)Floor(at.X), (int)Floor(at.Y), (int)Floor(at.Z));
            var counts = new Vector3(1, 1, Z == 1 ? 0 : 1);
            float nearest = 1;
            for (int i = 0; i < (Z == 1 ? 9 : 27); i++)
            {
                (int cellX, int cellY, int cellZ) = (x + i % 3 - 1, y + i / 3 % 3 - 1, z + i / 9 - 1);
                nearest = Min(nearest, ((new Vector3(cellX, cellY, cellZ) + Random(cellX, cellY, cellZ) - at) * counts).LengthSquared());
            }

            return Sqrt(nearest);
        }

        private Vector3 Random(int x, int y, int z)
        {
            uint bits = unchecked((uint)(Wrap(x, X) * 73856093 ^ Wrap(y, Y) * 19349663 ^ Wrap(z, Z) * 83492791 ^ (Seed + X) * 668265263));
            bits = unchecked((bits ^ bits >> 15) * 0x2C1B3C6D);
            bits = unchecked((bits ^ bits >> 12) * 0x297A2D39);
            bits ^= bits >> 15;
            return new Vector3(bits & 1023, bits >> 10 & 1023, bits >> 20 & 1023) / 1023;
        }
    }
}
