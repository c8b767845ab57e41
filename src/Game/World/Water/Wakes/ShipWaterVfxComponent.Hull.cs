/*
 * Turns the ship's interaction points, or its length and beam where these are missing, into two
 * arrays in hull space that are built once per activation. SampleHull compares the samples with
 * the water's height, throws bursts of spray where one dips in or leaps out, and returns the
 * points for the bow spray. PushSpheres hands the spheres to the water simulation with velocities
 * taken from their last positions. Both keep state from frame to frame in the array elements.
 */
namespace Vantrel.Core;

// Contact of the hull with the water: sample points for the surface height, and a row of spheres that displace the water.
public sealed partial class ShipWaterVfxComponent
{
    private const float SampleRadius = 1;
    private const float SphereWeightScale = 0.75f;

    /// <summary>Distance of bow and stern from the centre where no point gives it, as a fraction of the hull's length.</summary>
    private const float EndShare = 0.4f;

    private Sample[] _samples = [];

    /// <summary>The spheres that displace the water, from the bow to the stern.</summary>
    private HullSphere[] _spheres = [];
    private bool _hasPrevious;

    private IEnumerable<ShipInteractPoint> PointsOf(EShipInteractionPositionType type) => Config.InteractPoints?.Where(point => point.positionType == type) ?? [];

    private void BuildSamples()
    {
        _samples = [.. (Config.InteractPoints ?? []).Where(static point => point.positionType != EShipInteractionPositionType.Viewport)
            .Select(static point => new Sample(point.position, point.radius, point.positionType == EShipInteractionPositionType.Head))];
        if (_samples.Length == 0)
            _samples = [.. Row(isFront: true), .. Row(isFront: false)];

        // Three points across the beam: a beam of 10 and a length of 100 give x = -5, 0, 5 at z =
        // 40 for the bow and z = -40 for the stern.
        IEnumerable<Sample> Row(bool isFront) => Enumerable.Range(-1, 3)
            .Select(side => new Sample(new Vector3(side * Config.HullBeam / 2, 0, (isFront ? EndShare : -EndShare) * Config.HullLength), SampleRadius, isFront));
    }

    private void BuildSpheres()
    {
        float beam = Config.HullBeam, half = beam / 2;
        HullSphere bow = End(PointsOf(EShipInteractionPositionType.Head).MaxBy(static point => point.position.Z), EndShare, 0.45f * beam);
        // MinBy gives null when there is no such point, and End then falls back to the hull's
        // length. Bow and stern thus exist even without points, which DriveTrails and Show rely
        // on.
        HullSphere stern = End(PointsOf(EShipInteractionPositionType.Tail).MinBy(static point => point.position.Z), -EndShare, half);
        float first = bow.Local.Z - 1.6f * half;
        // Spheres one beam apart. With beam 10, bow at 40 and stern at -40, first is 32 and the
        // count (int)7.2 = 7, from z = 32 to -28. A beam of zero would divide by zero, and a short
        // hull gets none.
        IEnumerable<HullSphere> keel = Enumerable.Range(0, beam > 0 ? Math.Max(0, (int)((first - stern.Local.Z) / beam)) : 0)
            .Select(i => new HullSphere(new Vector3(0, bow.Local.Y, first - i * beam), half, WaterInteractionComponent.DefaultInnerMultiplier));
        _spheres = [bow, .. keel, stern];

        HullSphere End(ShipInteractPoint? point, float fraction, float leastRadius) => new(
            point?.position ?? new Vector3(0, 0, fraction * Config.HullLength), MathF.Max(point?.radius ?? 0, leastRadius),
            point is { isOverrideInnerSphereMultiplier: true } ? point.overrideInnerSphereMultiplier : WaterInteractionComponent.DefaultInnerMultiplier);
    }

    /// <returns>The outermost wet points of the bow.</returns>
    private (Sample? Left, Sample? Right) SampleHull(WaterSystem water, float speed, bool burst)
    {
        Sample? left = null, right = null;
        foreach (Sample sample in _samples)
        {
            Vector3 world = Hull.ToWorld(sample.Local);
            float before = sample.Level;
            sample.OnSurface = world with { Y = water.SampleWaterHeight(world) };
            // 0.5 with the centre at the surface. A radius of 2 with the water 1 above the centre
            // gives 3 / 4 = 0.75.
            sample.Level = Math.Clamp((sample.Radius + sample.OnSurface.Y - world.Y) / (2 * sample.Radius), 0, 1);
            // Entering throws 10 to 34 particles, depending on speed. Leaving throws 6, but only
            // if the point was more than half under water a frame earlier, so slow emergence
            // throws none.
            if (burst && before <= 0 && sample.Level > 0)
                _spray.Burst(sample.OnSurface, (int)MathF.Round(24 * speed) + 10);
            else if (burst && before > 0.5f && sample.Level <= 0)
                _spray.Burst(sample.OnSurface, 6);

            // Written as a negation so that NaN, which a radius of 0 exactly at the surface gives,
            // is skipped too.
            if (!sample.IsFront || !(sample.Level > 0))
                continue;
            if (left is null || sample.Local.X < left.Local.X)
                left = sample;
            if (right is null || sample.Local.X > right.Local.X)
                right = sample;
        }

        return (left, right);
    }

    private void PushSpheres(WaterInteractionComponent interaction, float dt, bool inWindow)
    {
        foreach (HullSphere sphere in _spheres)
        {
            Vector3 world = Hull.ToWorld(sphere.Local), velocity = _hasPrevious && dt > 1e-4f ? (world - sphere.Previous) / dt : Vector3.Zero;
            // Stored outside the window as well, so that the velocity is right in the first frame
            // inside it.
            sphere.Previous = world;
            if (inWindow)
                interaction.AddBody(world, sphere.Radius, velocity, SphereWeightScale, sphere.InnerMultiplier);
        }

        _hasPrevious = true;
    }

    /// <summary>
    /// Must stay a reference type: SampleHull writes Level through its loop variable and reads it
    /// back in the next frame.
    /// </summary>
    private sealed record Sample(Vector3 Local, float Radius, bool IsFront)
    {
        /// <summary>How far the point is under water, as a fraction.</summary>
        public float Level { get; set; }
        public Vector3 OnSurface { get; set; }
    }

    private sealed record HullSphere(Vector3 Local, float Radius, float InnerMultiplier)
    {
        public Vector3 Previous { get; set; }
    }
}
