/*
 * Drives three pairs of particle systems, each of droplets and mist: one for either side of the
 * bow, with a continuous rate, and one for bursts. Build creates them under a given root and must
 * run before DriveBow or Burst, which use them unchecked. StopBow and Stop do nothing while they
 * are missing. After Release the emitter can be built again.
 */
namespace Vantrel.Core;

/// <summary>Emits the spray of a ship: steadily on both sides of the bow, and in bursts where the hull enters or leaves the water.</summary>
public sealed class ShipSprayEmitter
{
    /// <summary>Droplets per second at full speed, on the side to which the ship heels.</summary>
    private const float FullRate = 275;
    /// <summary>
    /// Share of the droplets' rate that the mist gets: 275 droplets per second go with 55 puffs.
    /// </summary>
    private const float MistRatio = 0.2f;
    private const int DropletsToAPuff = 12;

    /// <summary>
    /// Build sets all three and Release clears all three, so IsBuilt can test one for the whole
    /// set.
    /// </summary>
    private Spray? _left, _right, _entry;

    public bool IsBuilt => _left is not null;

    public void Build(Transform root, float beam, WaterCatalog catalog)
    {
        _left = Make("BowLeft", "MistLeft", isBurst: false);
        _right = Make("BowRight", "MistRight", isBurst: false);
        _entry = Make("Entry", "EntryMist", isBurst: true);

        Spray Make(string droplets, string mist, bool isBurst) =>
            new(CreateDroplets(NewEmitter(root, droplets, beam, isBurst), isBurst, catalog), CreateMist(NewEmitter(root, mist, beam, isBurst), isBurst, beam, catalog));
    }

    /// <param name="speedEvo">The ship's speed as a share of its highest.</param>
    /// <param name="keel">Heel of this side downwards, from 0 to 1.</param>
    public void DriveBow(bool left, Vector3 position, Transform hull, float speedEvo, float keel)
    {
        (ParticleSystem droplets, ParticleSystem mist) = (left ? _left : _right)!;
        Vector3 outwards = left ? -hull.Right : hull.Right;
        // Droplets leave outwards, upwards and a little astern. The mist has a smaller upward
        // part, 0.3 against 0.75, and so stays lower.
        droplets.Transform.SetPose(position, Turn.Look(outwards * 0.9f + Vector3.UnitY * 0.75f - hull.Forward * 0.35f));
        mist.Transform.SetPose(position, Turn.Look(outwards + Vector3.UnitY * 0.3f - hull.Forward * 0.3f));
        // Replaces the range from CreateDroplets. At half speed the droplets start at 6 to 11 and
        // the mist at 2 to 4.
        droplets.Speed = new EffectValue(3 + 6 * speedEvo, 6 + 10 * speedEvo);
        mist.Speed = new EffectValue(1 + 2 * speedEvo, 2 + 4 * speedEvo);
        // An even keel gives half the rate and full heel to this side all of it: at half speed,
        // 68.75 or 137.5 droplets per second.
        SetRate(left, speedEvo * FullRate * (0.5f + 0.5f * keel));
    }

    public void StopBow(bool left) => SetRate(left, 0);

    public void Stop()
    {
        StopBow(left: true);
        StopBow(left: false);
    }

    public void Burst(Vector3 position, int count)
    {
        (ParticleSystem droplets, ParticleSystem mist) = _entry!;
        // Position alone is enough, since a burst's emitters are spheres and need no aim.
        droplets.Transform.Position = mist.Transform.Position = position;
        droplets.Emit(count);
        // The added 1 gives even the smallest burst a puff: 5 droplets bring 1, and 30 bring 30 /
        // 12 + 1 = 3.
        mist.Emit(count / DropletsToAPuff + 1);
    }

    /// <summary>Forgets the objects, which are removed with their root.</summary>
    public void Release() => _left = _right = _entry = null;

    private static ParticleSystem NewEmitter(Transform root, string name, float beam, bool isBurst) => Scene.Create(name, root).Add<ParticleSystem>(system =>
    {
        (system.Loops, system.Scaling, system.Rotation, system.Look.SortingOffset) = (true, ParticleScaling.None, new EffectValue(0, 360), -5);
        // The source grows with the ship's beam down to a minimum: a beam of 10 gives a sphere of
        // 0.8 or a cone of 0.3, while a very narrow hull gets 0.2 or 0.1.
        system.Shape = isBurst
            ? new ParticleShape { Kind = ParticleShapeKind.Sphere, Radius = MathF.Max(0.2f, 0.08f * beam) }
            : new ParticleShape { Kind = ParticleShapeKind.Cone, Angle = 14, Radius = MathF.Max(0.1f, 0.03f * beam) };
    });

    /// <summary>
    /// The limit of 600 leaves room at the bow: 275 per second living at most 0.65 seconds make
    /// about 179 at once.
    /// </summary>
    private static ParticleSystem CreateDroplets(ParticleSystem system, bool isBurst, WaterCatalog catalog)
    {
        (system.Lifetime, system.Speed, system.Size, system.MaxParticles, system.Gravity) = isBurst
            ? (new EffectValue(0.5f, 0.8f), new EffectValue(3, 7), new EffectValue(0.05f, 0.12f), 200, 1)
            : (new EffectValue(0.35f, 0.65f), new EffectValue(5, 11), new EffectValue(0.04f, 0.1f), 600, 1.5f);
        system.Tint = Color.White with { A = 0.9f };
        // A droplet doubles in size over its life, is most opaque after a tenth of it and is gone
        // at the end.
        system.Ageing = new ParticleAgeing { Size = new EffectValue((0, 1), (1, 2)), Tint = Fading(1, 0.1f, 0.8f, 0.5f) };
        (system.Look.Material, system.Look.Form, system.Look.Length, system.Look.Sheet) = (catalog.sprayMaterial, ParticleForm.Stretched, 2, RandomTile(4));
        return system;
    }

    /// <summary>
    /// Unlike droplets, puffs scale with the ship: a beam of 10 gives sizes from 2 to 4. At most 55
    /// per second for 1.1 seconds, about 61, stay well below the bow's limit of 160.
    /// </summary>
    private static ParticleSystem CreateMist(ParticleSystem system, bool isBurst, float beam, WaterCatalog catalog)
    {
        (system.Lifetime, system.Speed, system.MaxParticles) = isBurst
            ? (new EffectValue(0.7f, 1.2f), new EffectValue(1, 3), 60)
            : (new EffectValue(0.6f, 1.1f), new EffectValue(2, 5), 160);
        (system.Size, system.Gravity) = (new EffectValue(0.2f * beam, 0.4f * beam), 0.3f);
        system.Ageing = new ParticleAgeing { Size = new EffectValue((0, 0.7f), (1, 1.5f)), Tint = Fading(0.85f, 0.1f, 0.5f, 0.55f) };
        (system.Look.Material, system.Look.Sheet) = (catalog.mistMaterial, RandomTile(2));
        return system;
    }

    /// <summary>
    /// Alpha rises from 0 to the peak, passes through mid and returns to 0, so particles neither
    /// pop in nor out. Times are shares of the life and must ascend: 0, peakTime, midTime, 1.
    /// </summary>
    private static EffectColor Fading(float peak, float peakTime, float mid, float midTime) =>
        new((0, new Color(1, 1, 1, 0)), (peakTime, new Color(1, 1, 1, peak)), (midTime, new Color(1, 1, 1, mid)), (1, new Color(1, 1, 1, 0)));

    /// <summary>
    /// The sheet is square: 4 stands for 16 tiles and 2 for 4.
    /// </summary>
    private static ParticleSheet RandomTile(int tiles) => new() { Columns = tiles, Rows = tiles, Frame = new EffectValue(0, 1) };

    private void SetRate(bool left, float rate)
    {
        // This pattern does not match null, so the call has no effect before Build or after
        // Release.
        if ((left ? _left : _right) is var (droplets, mist))
            (droplets.Emission.PerSecond, mist.Emission.PerSecond) = (rate, rate * MistRatio);
    }

    /// <summary>
    /// A positional record, because DriveBow, Burst and SetRate take the pair apart by
    /// deconstruction.
    /// </summary>
    private sealed record Spray(ParticleSystem Droplets, ParticleSystem Mist);
}
