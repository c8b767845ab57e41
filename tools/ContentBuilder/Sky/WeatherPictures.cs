using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>Makes the small textures of the weather.</summary>
public static class WeatherPictures
{
    public static CloudNoiseSpec Layer(ECloudNoiseType type, int cells, int octaves) =>
        new() { type = type, scale = new Vector2(cells), octaves = octaves, octaveScale = 2, octaveMultiplier = 0.5f };

    /// <summary>Blue noise by the void-filling step of void-and-cluster (Ulichney): each next value goes into the largest gap.</summary>
    public static Texture BlueNoise()
    {
        const int Size = 64, Reach = 6;
        var random = new Rand(5);
        float[] crowd = [.. Enumerable.Range(0, Size * Size).Select(_ => random.Value() * 1e-4f)], values = new float[Size * Size];
        for (int rank = 0; rank < values.Length; rank++)
        {
            int at = Array.IndexOf(crowd, crowd.Min());
            (values[at], crowd[at]) = ((rank + 0.5f) / values.Length, float.PositiveInfinity);
            for (int y = -Reach; y <= Reach; y++)
            {
                for (int x = -Reach; x <= Reach; x++)
                    crowd[(at / Size + y + Size) % Size * Size + (at + x + Size) % Size] += Exp(-(x * x + y * y) / 6f);
            }
        }

        return RawTexture.Flat("bluenoise", new TextureInfo(Size, Size, PixelFormat.R8) { Filter = TextureFilter.Nearest }, (x, y) => new Vector4(values[y * Size + x]));
    }

    /// <summary>A streak that is brightest near its lower end.</summary>
    public static Texture Rain() => RawTexture.Flat("rain", Mipped(32, TextureWrap.Clamp), static (x, y) =>
    {
        float across = (x - 15.5f) / 16, along = (y + 0.5f) / 32;
        return new Vector4(0.9f, 0, 0, 0.85f * Exp(-across * across * 9) * Sin(PI * along * along));
    });

    /// <summary>A handful of flakes, so that few particles fill the air.</summary>
    public static Texture Snow()
    {
        const int Size = 128;
        var random = new Rand(9);
        (Vector2 Place, float Radius)[] flakes =
            [.. Enumerable.Range(0, 7).Select(_ => (new Vector2(random.Range(8f, Size - 8), random.Range(8f, Size - 8)), random.Range(1.6f, 3.6f)))];
        return RawTexture.Flat("snow", Mipped(Size, TextureWrap.Clamp), (x, y) =>
            new Vector4(1, 0, 0, flakes.Max(flake => 1 - Noise.SmoothStep(0.45f, 1, Vector2.Distance(flake.Place, new Vector2(x, y)) / flake.Radius))));
    }

    /// <summary>
    /// Red: hollows that fill with water. Green: drifts. Blue: cones around the points where drops fall. Alpha: the moment at which each falls.
    /// </summary>
    public static Texture Surface()
    {
        const int Size = 256, Cell = 32;
        return RawTexture.Flat("surface", Mipped(Size, TextureWrap.Repeat), static (x, y) =>
        {
            Vector2 place = new Vector2(x, y) / Size;
            var random = new Rand((ulong)(y / Cell * 977 + x / Cell * 131 + 7));
            var drop = new Vector2(random.Range(11f, Cell - 11), random.Range(11f, Cell - 11));
            return new Vector4(
                Noise.SmoothStep(0.1f, 0.9f, Noise.Tiled(place, 14, 3)), Noise.SmoothStep(0.15f, 0.85f, Noise.Tiled(place, 9, 5)),
                1 - Vector2.Distance(drop, new Vector2(x % Cell, y % Cell)) / 10, random.Value());
        });
    }

    /// <summary>Long fibres that the wind has combed and bent, in patches.</summary>
    public static Texture Cirrus()
    {
        const int Size = 512;
        CloudNoiseSpec fibres = Layer(ECloudNoiseType.Perlin, 1, octaves: 4) with { scale = new Vector2(5, 34), octaveMultiplier = 0.62f };
        CloudNoiseSpec wide = Layer(ECloudNoiseType.Perlin, 4, octaves: 3);
        return RawTexture.Flat("cirrus", Mipped(Size, TextureWrap.Repeat) with { Format = PixelFormat.R8 }, (x, y) =>
        {
            Vector3 place = new Vector3(x, y, 0) / Size;
            var bent = new Vector3(place.X, place.Y + place.X + 0.16f * CloudNoise.At(wide, place, isFlat: true, seed: 1), 0);
            return new Vector4(Noise.SmoothStep(0.35f, 0.8f, CloudNoise.At(fibres, bent, isFlat: true)) * Noise.SmoothStep(0.42f, 0.68f, CloudNoise.At(wide, place, isFlat: true)));
        });
    }

    private static TextureInfo Mipped(int size, TextureWrap wrap) =>
        new(size, size, PixelFormat.Rgba8) { MipCount = int.Log2(size) + 1, Filter = TextureFilter.Mipmaps, Wrap = wrap };
}
