namespace Vantrel.ContentBuilder;

/// <summary>
/// A firing line with mown lanes before it: on the left targets that bear their distance, on the right armour plates that bear
/// their thickness, each upright and sloped.
/// </summary>
public sealed class ShootingRange(RangeFile file, GroundMaps ground, BundleBuilder bundle)
{
    private const float Lane = 14, HalfWidth = 75, PlateDistance = 50;

    /// <summary>Whether a position belongs to the range. Nothing is planted there.</summary>
    public static bool Covers(RangeFile? range, Vector2 position) =>
        range is not null && Abs(position.X - range.At.X) < HalfWidth && position.Y > range.At.Y - 25 && position.Y < range.At.Y + range.Targets.Max() + 20;

    /// <summary>Solids on the range, for the navigation mesh.</summary>
    public static IEnumerable<(Vector2 Place, ConvexBody Solid)> SolidsOf(RangeFile? range) => range is null ? [] : Stands(range).Select(stand => (stand.Place, stand.Solid));

    public void AddTo(SceneNode parent, int layer)
    {
        RangeStand[] stands = [.. Stands(file)];
        new RangeStands(bundle).Add(parent, layer, stands, ground.OnGround);
        foreach ((int i, RangeStand stand) in stands.Index())
            ground.Paint(stand.Place, 7, (cover, off) =>
                cover.Under(GroundCover.Earth * 1.3f, Noise.SmoothStep(5, 2, off.Length() + 4 * Noise.At(new Vector3(off * 0.7f, i)) - 2)));

        ground.Paint(file.At, file.Targets.Max() + HalfWidth, Mown);
    }

    private static IEnumerable<RangeStand> Stands(RangeFile range) =>
    [
        .. range.Targets.Index().Select(target => RangeStand.Target(range.At + new Vector2(-(target.Index + 0.5f) * Lane, target.Item), target.Item)),
        .. range.Plates.Index().SelectMany(plate => RangeStand.Plates(range.At + new Vector2((plate.Index + 0.35f) * Lane, PlateDistance), plate.Item))
    ];

    /// <summary>Lanes in two shades of green, a line across them at each target, and gravel to shoot from.</summary>
    private Cover Mown(Cover cover, Vector2 off)
    {
        if (!Covers(file, file.At + off))
            return cover;

        float toLine = file.Targets.Min(distance => Abs(off.Y - distance));
        cover *= off.Y < 0 ? 1 : (int)Floor(off.X / Lane) % 2 == 0 ? 1.12f : 0.88f;
        return cover.Under(GroundCover.Road * 1.2f, Max(Noise.SmoothStep(1.2f, 0.6f, toLine), Noise.SmoothStep(6, 5, Abs(off.Y + 5))));
    }
}
