/*
 * Draws foam through two particle systems, one for each end of the hull, sized by its beam. Show
 * calls BuildTrails when there is no bow trail or the tuning's version has changed, then
 * DriveTrails, which needs both trails and a filled _spheres. SetEmission only starts or stops new
 * particles, so foam already on the water lives out its time.
 */
namespace Vantrel.Core;

// The foam behind bow and stern. Its particles are not drawn directly, but into a mask that the sea's shader reads.
public sealed partial class ShipWaterVfxComponent
{
    /// <summary>Speed at which the foam has its full width.</summary>
    private const float TrailFullKnots = 12;

    /// <summary>The red channel is the amount of foam.</summary>
    private static readonly EffectColor TrailFoam = new((0, Color.Red), (0.091f, new Color(0.49f, 0, 0)), (0.871f, new Color(0.32f, 0, 0)), (1, Color.Black));

    private ParticleSystem? _trailBow, _trailStern;
    private float _trailScale;
    private int _tuningVersion;

    private bool HasFoam => _trailBow is { Count: > 0 } || _trailStern is { Count: > 0 };

    /// <summary>
    /// Only the last key depends on grow: with 1 a particle ends at 1.186 times its size, with 2 at
    /// 2.372.
    /// </summary>
    private static EffectValue TrailSizeCurve(float grow) => new((0, 2 * 0.337f), (0.082f, 2 * 0.888f), (0.163f, 2 * 0.805f), (1, 2 * 0.593f * grow));

    private void BuildTrails(WaterCatalog catalog)
    {
        SceneNodeManager.ObjectDestroy(_trailBow?.Object);
        SceneNodeManager.ObjectDestroy(_trailStern?.Object);
        _tuningVersion = catalog.tuning.Version;
        // A beam of 17 with a tuning scale of 1 gives 10. FoamTrail reads this field, so it must
        // be set first.
        _trailScale = Config.HullBeam / BoatBeam * catalog.tuning.fxTrailScale;
        _trailBow = FoamTrail("FoamTrail_bow", catalog, grow: 1, aftOnly: true);
        _trailStern = FoamTrail("FoamTrail_stern", catalog, catalog.tuning.fxSternGrow, aftOnly: false);
    }

    private ParticleSystem FoamTrail(string name, WaterCatalog catalog, float grow, bool aftOnly) => Scene.Create(name, _root!.Transform).Add<ParticleSystem>(system =>
    {
        WaterTuning tuning = catalog.tuning;
        float life = tuning.fxTrailLifeScale, density = tuning.fxTrailDensity;
        (system.Loops, system.Scaling) = (true, ParticleScaling.None);
        (system.Lifetime, system.Speed) = (new EffectValue(2 * life, 4 * life), _trailScale * 0.25f * tuning.fxTrailSpread);
        (system.Size, system.Proportions) = (new EffectValue(2 * _trailScale, 4 * _trailScale), new Vector3(1, tuning.fxTrailStretch, 1));
        // Room for the emission below at 22 units per second over the longest life, 4 * life, and
        // 16 spare: life 1, density 2 and scale 1 give 23 * 2 * 4 + 16 = 200.
        system.MaxParticles = (int)MathF.Ceiling(life * (22 / _trailScale + 1) * density * 4) + 16;
        system.Emission = new ParticleEmission { PerSecond = density, PerMetre = density / _trailScale };

        // Rotated to lie on the water, with the first half of the circle towards the stern.
        system.Shape = new ParticleShape { Kind = ParticleShapeKind.Circle, Radius = _trailScale / 2, Arc = aftOnly ? 180 : 360, Angles = new Vector3(-90, 0, 0) };
        system.Ageing = new ParticleAgeing { Size = TrailSizeCurve(grow), Tint = TrailFoam };
        system.Look = new ParticleLook { Material = catalog.fxTrailMaterial, Form = ParticleForm.Horizontal, LargestInPicture = 0.5f };
    });

    private void SetEmission(bool isOn)
    {
        _trailBow?.Emission.IsOn = isOn;
        _trailStern?.Emission.IsOn = isOn;
    }

    private void DriveTrails(WaterTuning tuning, float seaLevel, float knots)
    {
        // The factor is 0.5 at rest, 0.75 at 6 knots and 1 from 12 knots, ahead or astern.
        float factor = 0.5f + 0.5f * MathF.Min(MathF.Abs(knots) / TrailFullKnots, 1), heading = MathF.Atan2(Hull.Forward.X, Hull.Forward.Z) * Turn.ToDegrees;
        Place(_trailBow!, _spheres[0].Local, -(Config.HullLength * tuning.fxBowTrailAft + factor * _trailScale));
        Place(_trailStern!, _spheres[^1].Local, Config.HullLength * tuning.fxSternTrailAhead);

        void Place(ParticleSystem trail, Vector3 end, float ahead)
        {
            // Height and heading are set anew in world space, because the trail is a child of the
            // hull and would otherwise pitch and roll with it.
            trail.Transform.SetPose(Hull.ToWorld(end + new Vector3(0, 0, ahead)) with { Y = seaLevel }, Turn.Euler(0, heading, 0));
            (trail.SizeScale, trail.Rotation) = (factor, -heading);
        }
    }
}
