namespace Vantrel.ContentBuilder;

/// <summary>Textures for the surface of a map's water: its depth, what it mirrors, and ripples.</summary>
public static class WaterPictures
{
    /// <summary>Maximum depth in metres that the red channel of the depths can hold.</summary>
    public const float MaxDepth = 4;

    /// <summary>Height in metres above the water up to which banks and trees are mirrored.</summary>
    public const float MaxBankHeight = 64;

    private const int DepthSize = 1024, BankSize = 512, RippleSize = 256, Waves = 70;

    private static readonly Vector3 Leaves = new(0.03f, 0.048f, 0.016f);

    /// <summary>Red is the depth, from the surface down to <see cref="MaxDepth"/>; green the same, down to <see cref="Core.SeaFloor.MaxDepth"/>.</summary>
    public static Picture Depth(HeightField heights) => Picture.Of(DepthSize, DepthSize, (x, z) =>
    {
        float cell = heights.CellsX * heights.CellSize / DepthSize;
        float depth = Land.WaterLevel - heights.HeightAt((x + 0.5f) * cell, (z + 0.5f) * cell);
        return new Vector4(depth / MaxDepth, depth / Core.SeaFloor.MaxDepth, 0, 1);
    });

    /// <summary>What the water can mirror, from above: the colours of banks and woods, and in alpha their height.</summary>
    public static Picture Banks(GroundMaps ground, IEnumerable<Tree> trees)
    {
        float texel = ground.Size / BankSize;
        Picture banks = Picture.Of(BankSize, BankSize, (x, z) =>
        {
            Vector2 position = new Vector2(x + 0.5f, z + 0.5f) * texel - new Vector2(ground.Size / 2);
            return new Vector4(Vector3.SquareRoot(ground.ColourAt(position)), (ground.OnGround(position).Y - Land.WaterLevel) / MaxBankHeight);
        });
        foreach (Tree tree in trees.Where(tree => tree.IsTall))
        {
            Vector2 middle = (tree.Place + new Vector2(ground.Size / 2)) / texel;
            float reach = Max(1, tree.Height * 0.35f / texel), foot = ground.OnGround(tree.Place).Y - Land.WaterLevel;
            for (int z = Math.Max(0, (int)(middle.Y - reach)); z < Math.Min(BankSize, middle.Y + reach); z++)
            {
                for (int x = Math.Max(0, (int)(middle.X - reach)); x < Math.Min(BankSize, middle.X + reach); x++)
                {
                    float crown = 1 - Vector2.DistanceSquared(new Vector2(x + 0.5f, z + 0.5f), middle) / (reach * reach), top = (foot + tree.Height * crown) / MaxBankHeight;
                    if (crown > 0 && top > banks[x, z].W)
                        banks.Set(x, z, new Vector4(Vector3.SquareRoot(Leaves), top));
                }
            }
        }

        return banks;
    }

    /// <summary>Normal map of small waves that come from many directions. It tiles.</summary>
    public static Picture Ripples()
    {
        var random = new Rand(3);
        (Vector2 Way, float Height, float Phase)[] waves = [.. Enumerable.Range(0, Waves).Select(_ =>
        {
            // Whole waves from edge to edge. More run with the wind than across it, and short ones are low.
            var way = new Vector2(random.Range(-7, 8), random.Range(1, 15));
            return (way, 0.055f / (0.6f + way.Length() * 0.25f), random.Range(0, Tau));
        })];
        return Picture.Of(RippleSize, RippleSize, (x, y) =>
        {
            Vector2 position = new Vector2(x, y) / RippleSize * Tau, slope = Vector2.Zero;
            foreach ((Vector2 way, float height, float phase) in waves)
                slope += way * (height * Cos(Vector2.Dot(way, position) + phase));
            return TextureCompressor.NormalFrom(-slope);
        });
    }
}
