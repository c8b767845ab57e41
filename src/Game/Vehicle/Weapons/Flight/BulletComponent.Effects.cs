namespace Vantrel.Core;

// Visual effects of a shell, in flight and where it hits.
public partial class BulletComponent
{
    /// <summary>Splash effects by the largest calibre in millimetres.</summary>
    private static readonly (int Caliber, string Effect)[] Splashes =
    [
        (9, "SmallSplash-Size-S"), (14, "SmallSplash-Size-M"), (29, "SmallSplash-Size-B"),
        (69, "BigSplash-Size-S"), (120, "BigSplash-Size-M"), (int.MaxValue, "BigSplash-Size-B")
    ];

    private SceneObject? _model;

    /// <summary>Pool key of the model; null if the model is not from a pool.</summary>
    private string? _modelKey;

    private BulletVFX? Look => BulletData.bulletVFX;

    private void ShowModel()
    {
        if (Look is not { } look)
            return;

        if (look.isOverrideWeaponProjectileEffect)
        {
            if (look.overrideWeaponProjectileEffect is { } template)
                _model = Scene.Instantiate(template, Position, Rotation);
            return;
        }

        // Never reuse the oldest model: it may belong to a shell in flight.
        _modelKey = look.overrideWeaponProjectileEffects.Find(PoolManager.HasObject) ?? look.weaponProjectileEffect;
        _model = PoolManager.CreateObject(_modelKey, Position, Turn.Angles(Rotation), recycleOldest: false);
        if (_model is null && _modelKey.Length > 0 && PoolManager.ShouldReportSpawnError(_modelKey))
            GameLog.Info(LogModule.Battle, $"Failed to create weapon projectile: {_modelKey}");
    }

    private void HideModel()
    {
        if (_modelKey is null)
            SceneNodeManager.ObjectDestroy(_model);
        else
            PoolManager.RecycleObject(_modelKey, _model);
        (_model, _modelKey) = (null, null);
    }

    private void ShowHitOnGround(in RayHit hit)
    {
        if (Look is { } look)
            ShowHit(look.hitGround, look.overrideHitGrounds, hit.Point, hit.Normal);
    }

    /// <summary>A hit on a soldier looks and sounds like one on the ground, not like one on armour.</summary>
    private void ShowHitOn(BaseInitSystem? unit, Vector3 point, Vector3 normal)
    {
        if (unit is not FPS.ArmyInitSystem)
            ShowHitOnArmour(point, normal, isRicochet: false);
        else if (Look is { } look)
            ShowHit(look.hitGround, look.overrideHitGrounds, point, normal);
    }

    protected void ShowHitOnArmour(Vector3 point, Vector3 normal, bool isRicochet)
    {
        if (Look is not { } look)
            return;

        if (isRicochet)
            ShowHit(look.hitArmorRicochet, look.overrideHitArmorRicochets, point, normal);
        else
            ShowHit(look.hitArmor, look.overrideHitArmors, point, normal);
    }

    private void ShowAirBurst(Vector3 point, Vector3 normal)
    {
        if (Look is { } look && (look.vtExplode.Length > 0 || look.overrideVtExplodes.Count > 0))
            ShowHit(look.vtExplode, look.overrideVtExplodes, point, normal);
        else
            ShowHitOnArmour(point, normal, isRicochet: false);
    }

    private void ShowSplash(Vector3 point)
    {
        if (Look is not { } look)
            return;

        point.Y = OceanManager.Instance.SampleSeaLevel(point);
        if (look.waveInteractType == EWaveInteractType.Auto)
            ShowHit(Array.Find(Splashes, splash => BulletData.caliber <= splash.Caliber).Effect, [], point, Vector3.UnitY);
        else
            ShowHit(look.hitWater, look.overrideHitWaters, point, Vector3.UnitY);

        EWaveInteractType size = look.waveInteractType != EWaveInteractType.Auto ? look.waveInteractType : BulletData.caliber switch
        {
            > 100 => EWaveInteractType.Large,
            >= 50 => EWaveInteractType.Middle,
            >= 20 => EWaveInteractType.Small,
            _ => EWaveInteractType.None
        };
        if (WaveInteractParameter.Of(size, look.customWaveInteract) is { } wave)
            OceanManager.Instance.CreateInteractWave(point, wave);
    }

    private static void ShowHit(string effect, IReadOnlyList<string> preferred, Vector3 point, Vector3 normal) =>
        PoolManager.CreateObject(effect, preferred, point, Turn.Angles(Turn.Look(normal)), out _);
}
