using System.Diagnostics.CodeAnalysis;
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

    /// <summary>In km/h. A slower hull only pushes.</summary>
    private const float SlowestRam = 5;

    private readonly PawnPossession<IArmyPawnBehavior> _possession = new();
    private CollisionProxy? _collisionProxy;

    public override IController? Controller => _possession.Controller;
    public IArmyPawnBehavior? Behavior => _possession.Behavior;

    protected override void OnInit()
    {
        base.OnInit();
        _possession.Setup(this);
    }

    public override void OnActivate()
    {
        base.OnActivate();
        _collisionProxy = sceneObject!.Get<CollisionProxy>();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        _collisionProxy?.onControllerColliderHit += HandleControllerColliderHit;
        Array.ForEach(Container.weapons, CountResultsOf);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        _collisionProxy?.onControllerColliderHit -= HandleControllerColliderHit;
        Array.ForEach(Container.weapons, StopCountingResultsOf);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        (Controller as IPlayerController)?.HandlePawnRemoved(this);
    }

    public override void PossessedBy(IController controller)
    {
        if (Controller is IPlayerController player && Controller != controller)
            player.HandlePawnTaken(this);

        // A bot is its own behaviour.
        IArmyPawnBehavior behavior = controller.IsPlayerController ? RecycleClassManager.Get<ArmyPlayerBehavior>() : (IArmyPawnBehavior)controller;
        Entity.Add((GameComponent)_possession.OnPossessedBy(controller, behavior));
        ActivateMissileGuidance(isBot: !controller.IsPlayerController);
    }

    public override void UnPossessed() => _possession.OnUnPossessed();

    public override void SpawnDefaultController()
    {
        if (Controller is not IBotController)
            RecycleClassManager.Get<ArmyBotController>().Possess(this);
    }

    public void ToPlayer() => LocalPlayerController.GetOrCreate()?.Possess(this);

    public void ToBot() => SpawnDefaultController();

    public bool TryGetBehavior<TBehavior>([NotNullWhen(true)] out TBehavior? behavior) where TBehavior : class => _possession.TryGetBehavior(out behavior);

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

    public override bool ApplyHitBoxDamage(IBaseFireSystem? fireOwner, long bulletUID, int damage)
    {
        if (!base.ApplyHitBoxDamage(fireOwner, bulletUID, damage) || isDestroyed || damage == 0 || IsFriendlyFire(fireOwner))
            return false;

        Behavior?.OnPawnApplyHitDamage(fireOwner, bulletUID);

        // Where only his parts count, they have told everybody of this hit already.
        if (!GameDataManager.IsHpRequired)
            return true;

        int loss = (int)Math.Clamp(DamageResistanceBuffedCoff.GetBuffValue(damage), 0, damage);
        OnDamaged.Invoke(new OnDamagedCallback(fireOwner, bulletUID, loss, transform!.Position));
        hp.Set(hp.Get() - loss);
        if (ReportLoss(fireOwner, loss))
            OnDeadActionCalled(EDeadActionType.Normal);
        return true;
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

        IController? controller = Controller;
        _possession.OnUnPossessed();
        (controller as IPlayerController)?.HandlePawnDied(this);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _possession.Reset();
        _collisionProxy = null;
    }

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
        if (GameDataManager.OfflineMode.Get() && GameDataManager.IsHpRequired && GodModeBuffCounter < 1 &&
            hit.Collider.AttachedBody is { } hull && Vector3.Dot(hull.GetPointVelocity(hit.Point), hit.Normal) * 3.6f >= SlowestRam &&
            hull.Transform.Root.Object.Get<VehicleInitSystem>() is { IsDestroyed: false })
            OnDeadActionCalled(EDeadActionType.Normal);
    }
}
