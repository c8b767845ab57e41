/*
 * Shows the beam or jet of an energy gun and plays its sound, driven by the time since the last
 * shot. TankFire.AddBeam creates the plugin as a child of the gun. Update then compares that time
 * with vfxDuration, calls Switch on a change, and moves or redraws the effect while it is on. The
 * sound is loaded from OnActivate on, but the effect is taken only when an update first needs it.
 * OnDeactivate gives both back under the keys they were taken with, so it must run before
 * OnRecycled clears those keys.
 */
namespace Vantrel.Core;

/// <summary>
/// AddBeam fills this only for a gun with both an EnergyReloadPlugin and an energyVFX, so the
/// plugin reads its nullable references without checks.
/// </summary>
public struct EnergyFirePluginConfig
{
    public TankFire? Gun;
    public EnergyReloadPlugin? ReloadPlugin;
    public TankFireEnergyVFX? VfxConfig;
    public bool IsBot;
}

/// <summary>The glow at the two ends of a beam.</summary>
public sealed class VFXLaserComponent : SceneComponent
{
    public SceneObject? laserStartGo;
    public SceneObject? laserEndGo;
}

/// <summary>
/// The beam or flame jet of an energy weapon, and its sound. Both continue for a moment
/// after each shot, so that quick shots make one stream. Does no damage: projectiles do.
/// </summary>
public sealed class EnergyFirePlugin : GameComponent<EnergyFirePluginConfig>, IUpdatable
{
    private const float DefaultBeamLength = 1000;
    /// <summary>
    /// The shift binds tighter than the bitwise or, so this adds the hit box layer's bit to the
    /// environment without water.
    /// </summary>
    private const int BeamMask = SceneLayers.NonWaterEnvironmentMasks | 1 << SceneLayers.HitBoxLayer;
    private const int MaxBeamHits = 8;

    private readonly List<ParticleSystem> _emitters = [];
    private readonly List<LineRenderer> _beams = [];
    private SceneObject? _effect;
    private string _effectKey = "";
    private VFXLaserComponent? _ends;
    private SoundEventRef _soundEvent;
    private SoundInstance _sound;
    private readonly Lifetime _load = new();

    public bool IsEffectActive { get; private set; }
    /// <summary>End of the beam when it was last drawn.</summary>
    public Vector3 BeamEnd { get; private set; }

    public override int UpdateOrder => ComponentOrder.Visual;

    private TankFireEnergyVFX Look => Config.VfxConfig!;

    public override void OnActivate()
    {
        base.OnActivate();
        _soundEvent = Config.IsBot && !Look.aiEnergySoundEvent.IsEmpty ? Look.aiEnergySoundEvent : Look.energySoundEvent;
        if (!_soundEvent.IsEmpty)
            LoadSound(_load.Begin()).Forget("The sound of a beam");
    }

    public void Update(float dt)
    {
        EnergyReloadPlugin charge = Config.ReloadPlugin!;
        // With a vfxDuration of 0.2 and shots 0.1 apart, the time never reaches the limit, so the
        // effect stays on until 0.2 after the last shot.
        bool isOn = charge.SinceLastShot < charge.FireConfig.vfxDuration;
        if (Config.Gun!.GetFireEffectPoint() is not { } muzzle)
            return;

        if (isOn != IsEffectActive)
            Switch(isOn, muzzle);
        if (!isOn)
            return;

        _sound.SetPosition(muzzle.Position);
        // Try again to get the effect, which may still have been loading at the first shot.
        if (!_effect.Exists())
            TakeEffect(muzzle);
        if (!_effect.Exists())
            return;

        _effect.Transform.SetPose(muzzle.Position, muzzle.Rotation);
        if (Look.energyVFXType == eEnergyVFXType.LineRenderer)
            DrawBeam(muzzle);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        _load.End();
        if (_effect.Exists())
            PoolManager.RecycleObject(_effectKey, _effect);
        if (_sound.IsValid && SndxEventPool.IsValid)
            SndxEventPool.Instance.Return(_soundEvent, _sound, isImmediate: false);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (_effectKey, _soundEvent) = ("", default);
        _emitters.Clear();
        _beams.Clear();
        (_effect, _ends, _sound, IsEffectActive, BeamEnd) = (null, null, default, false, default);
    }

    private async Task LoadSound(CancellationToken token)
    {
        // The token is checked after the wait: a sound rented after OnDeactivate would not be
        // returned.
        if (await SoundBankManager.Instance.AsyncTryLoadEvent(_soundEvent) && !token.IsCancellationRequested)
            _sound = SndxEventPool.Instance.Rent(_soundEvent);
    }

    private void Switch(bool isOn, Transform muzzle)
    {
        IsEffectActive = isOn;
        _sound.SetParameter("on_shot", isOn ? 1 : 0);
        if (isOn)
        {
            // Placed before the start, or it would begin where the last stream ended.
            _sound.SetPosition(muzzle.Position);
            _sound.Start();
        }
        else
        {
            _sound.Stop(atOnce: false);
        }

        ShowEffect(isOn);
    }

    private void ShowEffect(bool isOn)
    {
        if (!_effect.Exists())
            return;

        // A beam vanishes at once with its object. A jet's object stays active and only stops
        // emitting, so that particles already in flight can fade out.
        if (Look.energyVFXType == eEnergyVFXType.LineRenderer)
            _effect.Active = isOn;
        foreach (ParticleSystem emitter in _emitters)
            emitter.Emission.IsOn = isOn;
    }

    /// <summary>Takes an effect from the pool and keeps it until the gun is removed.</summary>
    private void TakeEffect(Transform muzzle)
    {
        _emitters.Clear();
        _beams.Clear();
        // The first override that the pool knows wins; with none, Find gives null and the default
        // is used.
        _effectKey = Array.Find(Look.overrideEnergyVFXs, PoolManager.HasObject) ?? Look.energyVFX;
        _effect = PoolManager.CreateObject(_effectKey, muzzle.Position, Turn.Angles(muzzle.Rotation), recycleOldest: false);
        if (Look.energyVFXType == eEnergyVFXType.Emit)
            _effect?.Collect(_emitters);
        else
            _effect?.Collect(_beams);
        _ends = _effect?.GetBelow<VFXLaserComponent>();
        // Switch ran before this effect existed, and a pooled effect may have been given back
        // switched off.
        ShowEffect(isOn: true);
    }

    private void DrawBeam(Transform muzzle)
    {
        BeamEnd = Trace(muzzle.Position, muzzle.Forward, (Config.Gun!.currentBullet as ILaser)?.GetLaserDistance() ?? DefaultBeamLength);
        foreach (LineRenderer beam in _beams)
        {
            beam.InWorld = true;
            beam.Points.Clear();
            beam.Points.Add(muzzle.Position);
            beam.Points.Add(BeamEnd);
        }

        _ends?.laserStartGo?.Transform.Position = muzzle.Position;
        _ends?.laserEndGo?.Transform.Position = BeamEnd;
    }

    /// <summary>Finds the end of the beam. Ignores armour that this gun cannot hit, such as that of its own barrel.</summary>
    private Vector3 Trace(Vector3 from, Vector3 direction, float length)
    {
        Span<RayHit> hits = stackalloc RayHit[MaxBeamHits];
        // The first accepted hit ends the beam, so this relies on hits ordered from near to far.
        // Ground and walls have no armour piece and stop it. With a piece of the own barrel at 1 m
        // and a wall at 40 m, the beam ends at 40 m.
        foreach (RayHit hit in hits[..Physics.RaycastAll(from, direction, hits, length, BeamMask)])
        {
            if (BaseArmorMono.GetFromCollider(hit.ColliderId) is not { } piece || piece.CanHit(Config.Gun))
                return hit.Point;
        }

        return from + direction * length;
    }
}
