namespace Vantrel.Core;

public enum EVehicleAmmoVisualType { ShowHide = 0, FollowBullet = 1 }

/// <summary>A round that one sees on the vehicle: it is there while its gun is loaded, or flies off with the shot.</summary>
[StoredName("VehicleAmmoVisualAttachment")]
public sealed class VehicleAmmoVisualAttachment : UniversalVehicleAttachment, IAutoConnectGunGuid
{
    public EVehicleAmmoVisualType ammoVisualType;
    public string connectGunGuid = "";
    public SceneObject? visualModel;

    /// <summary>From the projectile, in its own space.</summary>
    public Vector3 followOffset;

    /// <summary>It follows only the shots from one of the gun's muzzles.</summary>
    public bool isSpecificFirePoint;

    public int specificFirePointIndex;

    [NotStored] public VehicleAmmoVisualAttachmentComponent? Component;

    public void SetGunGuid(string guid) => connectGunGuid = guid;

    public override string GetPackageName() => "com.Velmora.AmmoVisual";

    public override void Initialize(VehicleInitSystem owner)
    {
        base.Initialize(owner);
        Component = owner.Entity!.Add<VehicleAmmoVisualAttachmentComponent, VehicleAmmoVisualAttachmentComponentConfig>(new(this, owner));
    }

    public override void Dispose()
    {
        RemoveComponent(ref Component);
        base.Dispose();
    }
}

public readonly record struct VehicleAmmoVisualAttachmentComponentConfig(VehicleAmmoVisualAttachment Data, VehicleInitSystem Vehicle);

public sealed class VehicleAmmoVisualAttachmentComponent : GameComponent<VehicleAmmoVisualAttachmentComponentConfig>, IQuarterTickable
{
    private VehicleAmmoVisualShowHideComponent? _showHideCom;

    public override void OnActivate()
    {
        base.OnActivate();
        VehicleAmmoVisualAttachment data = Config.Data;
        if (data.connectGunGuid.Length == 0 || Config.Vehicle.GetVehicleModuleByGuid(data.connectGunGuid) is not TankFire gun || data.visualModel is not { } model)
            return;

        if (data.ammoVisualType == EVehicleAmmoVisualType.ShowHide)
        {
            _showHideCom = RecycleClassManager.Get<VehicleAmmoVisualShowHideComponent>();
            _showHideCom.Initialize(gun, model);
            return;
        }

        AddChild<VehicleAmmoVisualFollowBulletComponent, VehicleAmmoVisualFollowBulletConfig>(
            new(gun, model, data.followOffset, data.isSpecificFirePoint ? data.specificFirePointIndex : -1));
    }

    public void QuarterTick(float interval) => _showHideCom?.Tick();

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        RecycleClassManager.Return(_showHideCom);
        _showHideCom = null;
    }
}

/// <summary>Until the gun has been loaded once, the round stays as the model has it. The rockets of a salvo go with its last one.</summary>
public sealed class VehicleAmmoVisualShowHideComponent : IRecyable
{
    private TankFire? _tankFire;
    private SceneObject? _visualModel;
    private bool _isReloaded;

    public void Initialize(TankFire tankFire, SceneObject visualModel)
    {
        (_tankFire, _visualModel) = (tankFire, visualModel);

        // Players may take no ammunition along, and then the gun is never loaded.
        if (tankFire.HasNothingToFire)
            visualModel.Active = false;
    }

    public void Tick()
    {
        if (_tankFire is not null && (!_tankFire.HasNothingToFire && _tankFire.IsSpecificAngleReloaded()) != _isReloaded && _visualModel.Exists())
            _visualModel.Active = _isReloaded = !_isReloaded;
    }

    public void OnRecycled() => (_tankFire, _visualModel, _isReloaded) = (null, null, false);
}
