namespace Vantrel.Core;

public enum EVehicleAmmoVisualType { ShowHide = 0, FollowBullet = 1 }

/// <summary>A visible round on the vehicle: shown while its gun is loaded, or moving with the projectile.</summary>
[StoredName("VehicleAmmoVisualAttachment")]
public sealed class VehicleAmmoVisualAttachment : UniversalVehicleAttachment, IAutoConnectGunGuid
{
    public EVehicleAmmoVisualType ammoVisualType;
    public string connectGunGuid = "";
    public SceneObject? visualModel;

    /// <summary>Offset of the round from the projectile, in the space of the projectile.</summary>
    public Vector3 followOffset;

    /// <summary>Whether the round follows only the shots from one of the gun's muzzles.</summary>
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

/// <summary>
/// Shows the round while the gun is loaded. Until the gun is first loaded, it is hidden only if there is no ammunition. The rockets of a
/// salvo disappear with the last one.
/// </summary>
public sealed class VehicleAmmoVisualShowHideComponent : IRecyable
{
    private TankFire? _tankFire;
    private SceneObject? _visualModel;
    private bool _isReloaded;

    public void Initialize(TankFire tankFire, SceneObject visualModel)
    {
        (_tankFire, _visualModel) = (tankFire, visualModel);

        // Tick reacts only to changes, so it would not hide the round of a gun without ammunition.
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
