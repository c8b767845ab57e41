namespace Vantrel.Core;

/// <summary>Adds dirt to a vehicle while it drives, and removes it in water, on top of the dirt chosen for it.</summary>
public sealed class VehicleDynamicDirtyAttachment : GameComponent<VehicleAttachmentConfig>, IQuarterTickable
{
    /// <summary>Dirt added for each second of driving at the default setting, on a scale from 0 to 1.</summary>
    private const float BaseAddDustySpeed = 0.0075f;

    /// <summary>Dirt removed for each second in water at the default setting, on a scale from 0 to 1.</summary>
    private const float BaseRemoveDustSpeed = 0.15f;

    /// <summary>In km/h. A slower vehicle collects no dirt.</summary>
    private const float DustyDrive = 5;

    /// <summary>Minimum change for which materials are updated.</summary>
    private const float SeenStep = 0.015f;

    private PassiveWaterInteractComponent? _passiveWaterInteract;
    private VehicleCamoManager? _camouflage;
    private MapData.Season _season;
    private float _dirty;

    /// <summary>Whether changes of the dirt are shown. Dirt also accumulates while they are not.</summary>
    public PropValue<bool> isVisible { get; } = new(true);

    public override void OnActivate()
    {
        base.OnActivate();
        _passiveWaterInteract = Entity.Get<PassiveWaterInteractComponent>();
        _camouflage = Entity.Get<VehicleCamoManager>()!;
        _camouflage.EnsureInitialized();
        _season = MapDataManager.Instance.currentMap?.GetMapSeason() ?? default;
    }

    public void QuarterTick(float interval)
    {
        BaseGraphicSetting settings = CommonDataManager.Instance.GetBaseGraphic();
        float step = interval * settings.dynamicDustSpeed;
        IVehicleController? drive = Config.Vehicle!.vehicleComponents.vehicleController;
        if (_passiveWaterInteract?.IsInWater.Get() == true)
            _dirty -= BaseRemoveDustSpeed * step;
        if (drive is ShipController)
            _dirty -= BaseRemoveDustSpeed * step;
        if (MathF.Abs(drive?.vehicleOutput?.currentSpeed ?? 0) > DustyDrive)
            _dirty += BaseAddDustySpeed * step;

        float own = _camouflage!.defaultDirtyIntensity;
        float most = settings.isDynamicDustEffect_v2 == EDynamicDustEffect.closed ? 0 : settings.maxDynamicDustIntensity_v2;
        _dirty = Math.Clamp(_dirty, 0, Math.Clamp(most - own, 0, 1));
        float total = Math.Clamp(own + _dirty, 0, 1);
        if (isVisible.Get() && MathF.Abs(_camouflage.ShownDirt - total) > SeenStep)
            _camouflage.RefreshDirty(_season, total);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        isVisible.Reset();
        _passiveWaterInteract = null;
        _camouflage = null;
        _season = default;
        _dirty = 0;
    }
}
