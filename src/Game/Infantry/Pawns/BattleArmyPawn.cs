using Vantrel.Core.Interface;

namespace Vantrel.Core.FPS;

public struct BattleArmyPawnConfig : IArmyPawnConfig
{
    public ArmyInitSystem armyInitSystem;

    public readonly ArmyInitSystem ArmyInitSystem => armyInitSystem;
}

/// <summary>The body of a soldier in battle: whoever has him, what he suffers, and his end.</summary>
public sealed class BattleArmyPawn : BaseArmyPawn<BattleArmyPawnConfig>, IUpdatable, IFixedUpdatable
{
    /// <summary>So long the dead lie.</summary>
    private const int CorpseSeconds = 5;

    /// <summary>In km/h. A slower hull only pushes, and so does one of his own side.</summary>
    private const float SlowestRam = 5;

    public IArmyPawnBehavior? Behavior => (IArmyPawnBehavior?)Driver;

    public override void AddListeners()
    {
        base.AddListeners();
        Hear(sceneObject!.Get<CollisionProxy>()?.onControllerColliderHit, HandleControllerColliderHit);
        Array.ForEach(Container.weapons, CountResultsOf);
    }

    public void Update(float dt)
    {
        if (!isDestroyed)
            Behavior?.Tick();
    }

    public void FixedUpdate(float step)
    {
        if (!isDestroyed)
            Behavior?.FixedTick();
    }

    public override void SetDeathReplayInfo(InternalModuleDamageInfo damageInfo) => (Behavior as ArmyPlayerBehavior)?.SetDeathReplayInfo(damageInfo);

    public override void SupplyAmmunition(SupplyState supplyState, float duration)
    {
        if (isDestroyed)
            return;

        Behavior?.SupplyAmmunition(supplyState, duration);
        if (supplyState == SupplyState.Complete)
            Container.driver.SupplyAmmunition();
    }

    public override void OnDeadActionCalled(EDeadActionType deadActionType)
    {
        if (isDestroyed)
            return;

        base.OnDeadActionCalled(deadActionType);
        Container.driver.Die();
        Collapse();
        AnnounceDeath();
        Behavior?.OnDeadActionCalled(deadActionType);
        ArmySystem.AsyncManualDestroy(CorpseSeconds).Forget("Removing the dead");
        ClearControl();
    }

    protected override IPawnBehavior CreatePlayerBehavior() => RecycleClassManager.Get<ArmyPlayerBehavior>();
    protected override IController CreateBot() => RecycleClassManager.Get<ArmyBotController>();

    private void Collapse()
    {
        // Capsules that fell asleep would let go of his limbs. The box would go on standing where he stood.
        VehicleDetectionComponent detection = Entity.Get<VehicleDetectionComponent>()!;
        detection.AddHold(this);
        detection.Config.collider!.Enabled = false;

        foreach (SceneObject model in Container.weaponModels)
            model.Active = false;
        Container.character.animator!.Enabled = false;
        sceneObject!.Add<ArmyRagdoll>().Fall(Container.referenceManager.armyModules, Container.playerData.Velocity.Get());
    }

    private void HandleControllerColliderHit(ControllerHit hit)
    {
        Container.driver.OnColliderHit(hit);
        if (GameDataManager.OfflineMode.Get() && GameDataManager.IsHpRequired &&
            hit.Collider.AttachedBody is { } hull && Vector3.Dot(hull.GetPointVelocity(hit.Point), hit.Normal) * 3.6f >= SlowestRam &&
            hull.Transform.Root.Object.Get<VehicleInitSystem>() is { IsDestroyed: false } vehicle && vehicle.OwnerTeam != ArmySystem.OwnerTeam)
            ApplyHitBoxDamage(vehicle.vehicleComponents.mainTankFire, bulletUID: 0, defaultHP);
    }
}
