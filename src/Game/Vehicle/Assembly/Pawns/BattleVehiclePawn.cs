/*
 * Runs a vehicle in battle, from its starting hit points to its wreck. OnInit copies the
 * configuration, OnActivate registers guns, turrets and attachments that depend on the controller,
 * and AddListeners keeps guns and turrets up to date afterwards. Update and FixedUpdate drive the
 * current Behavior, and Update also counts the time under water. Supplies go to Behavior at each
 * stage but take effect here only on Complete. Drowning, by timer or by WaterDrown, ends in
 * OnDeadActionCalled, which acts once and then gives up control.
 */
using Vantrel.Core.Interface;

namespace Vantrel.Core;

public struct BattleVehiclePawnConfig : IVehiclePawnConfig
{
    /// <summary>
    /// OnInit of the base pawn takes the vehicle from here, and OnActivate already dereferences it,
    /// so it must be set before the pawn is activated.
    /// </summary>
    public VehicleInitSystem? vehicleInitSystem;
    public string vehicleName;
    /// <summary>
    /// Both the starting hit points and the amount that a completed repair restores.
    /// </summary>
    public int hp;

    public readonly VehicleInitSystem? VehicleInitSystem => vehicleInitSystem;
}

/// <summary>The pawn of a ground vehicle or ship in battle: its controller, damage and end.</summary>
public sealed class BattleVehiclePawn : BaseVehiclePawn<BattleVehiclePawnConfig>, IUpdatable, IFixedUpdatable
{
    /// <summary>Seconds until a wreck is removed, unless it stays.</summary>
    internal const int WreckSeconds = 5;

    /// <summary>
    /// Null while nothing drives the unit, so callers use a null check. A Driver that is not an
    /// IVehiclePawnBehavior makes the cast throw, so CreatePlayerBehavior and bots must supply that
    /// type.
    /// </summary>
    public IVehiclePawnBehavior? Behavior => (IVehiclePawnBehavior?)Driver;

    /// <summary>Seconds under water without interruption.</summary>
    public PropValue<float> drownTime { get; } = new();
    public bool IsDrowning => drownTime.Get() > 0;

    /// <summary>
    /// Without a Behavior the answer is false, so the wreck is removed.
    /// </summary>
    public override bool LeavesWreck => Behavior?.IsKeepWreckage() ?? false;
    protected override bool NoticesHarmlessHits => true;
    private VehicleComponents Parts => vehicleSystem!.vehicleComponents;

    protected override void OnInit()
    {
        base.OnInit();
        vehicleName = Config.vehicleName;
        hp.Set(Config.hp);
        // Read back from hp rather than from Config, so that SupplyHP later restores exactly what
        // hp held at the start.
        defaultHP = hp.Get();
    }

    public override void OnActivate()
    {
        base.OnActivate();
        foreach (EngineSndxSoundModule sound in Parts.engineSndxSoundModules)
            RegisterControlledComponent(sound);
        RegisterControlledComponent(Parts.multiInputWrapper);
        // The lists already hold these parts, so they are passed on as if just added; the
        // listeners only report later changes.
        foreach (TankFire gun in Parts.tankfireList)
            Follow(ListChangedAction.Add, gun);
        foreach (TurretController turret in Parts.turretControllerList)
            Follow(ListChangedAction.Add, turret);
        foreach (GameComponent attachment in Entity.Components)
            Follow(ListChangedAction.Add, attachment);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        // Guns already mounted are subscribed here, and later ones in FollowGuns.
        foreach (TankFire gun in Parts.tankfireList)
            CountResultsOf(gun);

        Listen(Parts.tankfireList, FollowGuns);
        Listen(Parts.turretControllerList, FollowTurrets);
        Listen(OnNotBreakDowned, CountBlocked);
        Listen(sceneObject!.Get<CollisionProxy>()?.onCollisionEnter, ForwardCollision);
    }

    public override bool CanUserControlGun() => Behavior?.CanUserControlGun() ?? false;
    public override bool IsAutoSubstituteCrew() => Behavior?.IsAutoSubstituteCrew() ?? false;

    public void Update(float dt)
    {
        if (isDestroyed)
            return;

        Behavior?.Tick();
        // Still runs if Tick has just killed the unit; a second death call returns at once because
        // of isDestroyed.
        TickDrowning(dt);
    }

    public void FixedUpdate(float step)
    {
        if (!isDestroyed)
            Behavior?.FixedTick();
    }

    /// <summary>Passes the shot that destroyed the unit to the killcam.</summary>
    public override void SetDeathReplayInfo(InternalModuleDamageInfo damageInfo)
    {
        if (!PossessionService.IsPossessed(vehicleSystem))
            (Parts.playerCamera?.ModeStack?.GetMode(EPlayerCameraMode.Death) as DeathCameraController)?.SetReplayInfo(damageInfo);
    }

    public override void SupplyAmmunition(SupplyState supplyState, float duration)
    {
        if (isDestroyed || vehicleSystem!.IsReplayed)
            return;

        // Behavior hears of each stage, while the restocking below needs Complete and works even
        // without a Behavior.
        Behavior?.SupplyAmmunition(supplyState, duration);
        if (supplyState != SupplyState.Complete)
            return;

        foreach (TankFire gun in Parts.tankfireList)
            gun.RestoreAmmunition();
        SmokeConsumeItem.Replenish();
        FireExtinguisherItem.Replenish();
        foreach (VehicleApsAttachment launcher in Parts.GetAttachments<VehicleApsAttachment>())
            launcher.Component?.GetConsumeItem().Replenish();
    }

    public override void SupplyHP(SupplyState supplyState, float duration)
    {
        if (isDestroyed || Behavior is null || vehicleSystem!.IsReplayed)
            return;

        Behavior.SupplyHP(supplyState, duration);
        if (supplyState != SupplyState.Complete)
            return;

        // Hit points return only if the rules use them and this client decides them. Modules and
        // plates are repaired on remote units too.
        if (GameDataManager.IsHpRequired && !IsRemoteControlled.Get())
            hp.Set(defaultHP);
        if (GameDataManager.IsModuleMode)
        {
            foreach (InternalModule module in vehicleSystem!.referenceManager?.InternalModules ?? [])
                module.Repair(EModuleRepairType.Point);
        }

        foreach (HitBox plate in Parts.HitBoxes)
            plate.Repair(EModuleRepairType.Point);
        vehicleSystem!.ModuleManager?.RepairKitCount.Set(VehicleModuleManager.MaxRepairKitCount);
    }

    public override void WaterDrown(SupplyState supplyState, float duration)
    {
        if (isDestroyed || Behavior is null)
            return;

        Behavior.WaterDrown(supplyState, duration);
        // A remote unit is not killed here, since its own side decides when it dies.
        if (supplyState == SupplyState.Complete && !IsRemoteControlled.Get())
            OnDeadActionCalled(EDeadActionType.Drown);
    }

    public override void OnDeadActionCalled(EDeadActionType deadActionType)
    {
        if (isDestroyed)
            return;

        // Comes before the base call, which stops the drive and disables guns and turrets.
        PossessionService.NotifyVehicleDying(vehicleSystem);
        base.OnDeadActionCalled(deadActionType);
        Behavior?.OnDeadActionCalled(deadActionType);
        // LeavesWreck asks Behavior, so it is read before ClearControl. The removal is not
        // awaited, and the steps below run without waiting for those seconds.
        if (!LeavesWreck)
            vehicleSystem!.AsyncManualDestroy(WreckSeconds).Forget("Removing a wreck");

        // The array is a snapshot, so disabling a part cannot upset the loop if that changes the
        // component collection.
        foreach (GameComponent part in Entity.Components.Where(StopsOnWreck).ToArray())
            part.SetEnabled(false);
        vehicleSystem!.Object.Collect<RotatorComponent>().ForEach(static rotor => rotor.Enabled = false);
        ClearControl();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        drownTime.Reset();
    }

    protected override IPawnBehavior CreatePlayerBehavior() => RecycleClassManager.Get<VehiclePlayerBehavior>();
    protected override IController CreateBot() => RecycleClassManager.Get<VehicleBotController>();

    private void TickDrowning(float dt)
    {
        if (Parts.passiveWaterInteractComponent is not { } water)
            return;

        // One dry tick restarts the count: four wet ticks of 0.25 s give 1 s, and a dry one then
        // gives 0. Remote units count too, but do not die from it here.
        drownTime.Set(water.IsDrowning.Get() ? drownTime.Get() + dt : 0);
        if (!IsRemoteControlled.Get() && drownTime.Get() >= vehicleSystem!.CurWaterPassiveParam.GetMaxDrownSurvivalTime())
            OnDeadActionCalled(EDeadActionType.Drown);
    }

    /// <summary>
    /// Only blocked damage grows: a stopped shot of 120 adds 0 damage, 0 kills and 120 blocked.
    /// </summary>
    private void CountBlocked(OnNotBreakDownCallback shot) => UpdateDamageStatics(0, 0, shot.damage);

    private void FollowGuns(ObservedList<TankFire> guns, ListChangedEventArgs<TankFire> change)
    {
        Follow(change.Action, change.Item);
        if (change.Action != ListChangedAction.Add)
            return;

        // Unsubscribe first, or hits would count twice: a drone's gun is added repeatedly,
        // and stays subscribed after its removal so that its last shots count.
        StopCountingResultsOf(change.Item);
        CountResultsOf(change.Item);
    }

    private void FollowTurrets(ObservedList<TurretController> turrets, ListChangedEventArgs<TurretController> change) =>
        Follow(change.Action, change.Item);

    private void Follow(ListChangedAction action, GameComponent part)
    {
        if (part is not IPawnControlledComponent controlled)
            return;

        // Other list actions leave the registration as it is.
        if (action == ListChangedAction.Add)
            RegisterControlledComponent(controlled);
        else if (action == ListChangedAction.Remove)
            UnregisterControlledComponent(controlled);
    }

    private void ForwardCollision(Collision collision) => Behavior?.OnCollisionEnter(collision);

    private static bool StopsOnWreck(GameComponent part) => part is MultiInputWrapperManageComponent or WheelSkid or VehicleRadarAttachmentComponent or
        VehicleWaveShieldAttachmentComponent or VehicleHatchAttachmentComponent or HatchCharacterAnimationController or
        VehicleAmmoVisualAttachmentComponent or VehicleDynamicDirtyAttachment;
}
