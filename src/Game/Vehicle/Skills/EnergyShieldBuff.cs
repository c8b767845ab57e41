namespace Vantrel.Core;

/// <summary>Marks the armour in the model of an energy shield.</summary>
public sealed class EnergyShieldMonoComponent : SceneComponent
{
    /// <summary>The box for the broad phase of hits.</summary>
    public Collider? aabb;
    public HitBox[] hitBoxes = [];
}

/// <summary>An energy shield in front of the turret or around it. It counts as armour of the vehicle, whose own shots pass through it.</summary>
public sealed class EnergyShieldBuff(EnergyShieldInfo info) : TimedIconBuff(info.duration)
{
    private readonly Lifetime _load = new();
    private VehicleInitSystem _vehicle = null!;
    private BundlePoolRef _shieldRef;
    private EnergyShieldMonoComponent? _armour;

    /// <summary>The model of the shield; null while it is not loaded.</summary>
    public SceneObject? Shield => _shieldRef.go;

    public override void ApplyBuff(IBuffReceiver receiver)
    {
        if (receiver is not VehicleInitSystem vehicle)
            return;

        _vehicle = vehicle;
        TickManager.Instance.LateTick.AddListener(Follow);
        Raise(_load.Begin()).Forget("Raising a shield");
    }

    public override void RemoveBuff(IBuffReceiver receiver, bool isInterrupt)
    {
        TickManager.Instance.LateTick.RemoveListener(Follow);
        _load.End();
        if (_armour is not null)
        {
            VehicleDetectionComponent.RemoveBox(_armour.aabb);
            foreach (HitBox plate in _armour.hitBoxes)
                plate.ArmorComponent?.Detach();
        }

        if (_shieldRef.IsValid())
            BundlePoolManager.Instance.ReleaseAsset(_shieldRef);
        (_shieldRef, _armour) = (BundlePoolRef.Empty, null);
    }

    private async Task Raise(CancellationToken token)
    {
        BundlePoolRef shield = await BundlePoolManager.Instance.LoadAsset(info.ModelName, token);
        if (!shield.IsValid())
            return;

        if (token.IsCancellationRequested)
        {
            BundlePoolManager.Instance.ReleaseAsset(shield);
            return;
        }

        _shieldRef = shield;
        Shield!.Transform.LocalScale = info.sizeScale;
        Follow();

        _armour = Shield.Get<EnergyShieldMonoComponent>();
        _vehicle.Entity!.Get<VehicleDetectionComponent>()?.AddBox(_armour?.aabb);
        foreach (HitBox plate in _armour?.hitBoxes ?? [])
        {
            (plate.hitBoxType, plate.Armor) = (HitBox.EHitBoxType.IntermittentArmor, info.armor);
            plate.Initialized(_vehicle, resetTags: false);
        }
    }

    private void Follow()
    {
        if (!Shield.Exists() || _vehicle.vehicleComponents.mainTurretController?.turretTransform is not { } turret)
            return;

        Shield.Transform.Position = turret.Position + turret.Forward * info.distance;
        if (info.TurnsWithTurret)
            Shield.Transform.Rotation = Turn.Look(turret.Forward);
    }
}
