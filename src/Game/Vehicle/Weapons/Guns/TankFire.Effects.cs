namespace Vantrel.Core;

// Visual effects of a shot at the gun.
public sealed partial class TankFire
{
    /// <summary>Maximum height of the muzzle above the sea at which a shot makes a wave, in metres.</summary>
    private const float BlastReach = 5;

    private void AddBeam(TankFireParameter gun)
    {
        if (ReloadPlugin is not EnergyReloadPlugin charge || gun.energyVFX is null)
            return;

        FirePlugin = AddChild<EnergyFirePlugin, EnergyFirePluginConfig>(new()
        {
            Gun = this,
            ReloadPlugin = charge,
            VfxConfig = gun.energyVFX,
            IsBot = baseInitSystem?.InstanceNetType != InstanceNetType.LocalPlayer
        });
    }

    private void PlayEffects()
    {
        TankFireParameter gun = tankFireParam!;
        if (gun.muzzleFire != TankFireParameter.MuzzleFire.None && IsMuzzleFireShown() && GetFireEffectPoint() is { } muzzle)
        {
            PoolManager.CreateObject(gun.muzzleFire.ToString(), gun.overrideMuzzleFires, muzzle.Position, Turn.Angles(muzzle.Rotation), out _);
            if (WaveOf(gun) is { } wave && IsPlayWaterInteraction(muzzle))
                OceanManager.Instance.CreateInteractWave(muzzle.Position, wave);
        }

        if (!gun.disableGunAnimation && (!IsBotControl || isReplay) && (!isExtraTurret || gun.isFireDymIfExtraTurret))
            Barrel.PlayGunAnimation(gun.fireCycleTime, gun.fireDymScale);
    }

    /// <summary>
    /// Whether to show the muzzle flash. In the sight, a setting decides. By default the flash is shown, unless the sight looks from this
    /// very muzzle: there it would hide the target.
    /// </summary>
    private bool IsMuzzleFireShown()
    {
        if (IsBotControl || LocalPlayerController.Instance?.CameraManager.LastOutput.IsZoomed != true)
            return isVisible.Get();

        return CommonDataManager.Instance.GetMiscSetting().zoomMuzzleFireType switch
        {
            EMuzzleFireOption.On => true,
            EMuzzleFireOption.Off => false,
            _ => vehicleInitSystem?.vehicleComponents.playerCamera?.GetGunnerTransform() != GetSightPoint()
        };
    }

    private static WaveInteractParameter? WaveOf(TankFireParameter gun) => (gun.waveInteractType, gun.muzzleFire) switch
    {
        (EWaveInteractType.Auto, TankFireParameter.MuzzleFire.MuzzleFire_Large) => WaveInteractParameter.Large,
        (EWaveInteractType.Auto, TankFireParameter.MuzzleFire.MuzzleFire_Middle) => WaveInteractParameter.Middle,
        _ => WaveInteractParameter.Of(gun.waveInteractType, gun.customWaveInteract)
    };

    private bool IsPlayWaterInteraction(Transform muzzle) => OceanManager.Instance.IsOceanEnabled && (IsUnderSea(muzzle) || IsUnderSea(GetFFPoint()) ||
        Physics.Raycast(muzzle.Position, -Vector3.UnitY, out RayHit below, BlastReach, SceneLayers.EnvironmentMasks) &&
        below.Collider?.Object.Layer == SceneLayers.WaterLayer);
}
