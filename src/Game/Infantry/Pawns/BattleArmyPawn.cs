/*
 * Runs a soldier's body in battle, from input to corpse. Each frame and each physics step is
 * passed on to Behavior, which is the current driver, be it the local player or a bot. Drowning
 * and, in offline play, being run over by a hostile vehicle are detected here. The deaths found
 * here end in OnDeadActionCalled, directly or by way of hit box damage. That method stops the
 * soldier, turns the body into a ragdoll, informs the driver and starts the timed removal.
 */
using Vantrel.Core.Interface;

namespace Vantrel.Core.FPS;

public struct BattleArmyPawnConfig : IArmyPawnConfig
{
    public ArmyInitSystem armyInitSystem;

    public readonly ArmyInitSystem ArmyInitSystem => armyInitSystem;
}

/// <summary>The body of a soldier outside the garage: its controller, damage and death.</summary>
public sealed class BattleArmyPawn : BaseArmyPawn<BattleArmyPawnConfig>, IUpdatable, IFixedUpdatable
{
    /// <summary>Seconds for which the body stays after death.</summary>
    private const int CorpseSeconds = 5;

    /// <summary>Seconds under water until he drowns.</summary>
    private const float Breath = 10;

    private const float KillerNoticeMs = 4000;

    /// <summary>
    /// Seconds that the head has been under water without a break. One frame above the surface, or
    /// under remote control, sets it back to 0.
    /// </summary>
    private float _underWater;

    /// <summary>
    /// Null without a driver. A driver that is not an IArmyPawnBehavior makes the cast throw.
    /// </summary>
    public IArmyPawnBehavior? Behavior => (IArmyPawnBehavior?)Driver;
    public bool IsDrowning => _underWater > 0;

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(sceneObject!.Get<CollisionProxy>()?.onControllerColliderHit, HandleControllerColliderHit);
        Array.ForEach(Container.weapons, CountResultsOf);
    }

    public void Update(float dt)
    {
        if (isDestroyed)
            return;

        Behavior?.Tick();
        bool isHeadUnder = OceanManager.Instance.IsUnderSea(transform!.Position + Vector3.UnitY * Container.characterController.Height);
        _underWater = isHeadUnder && !IsRemoteControlled.Get() ? _underWater + dt : 0;
        // Death needs more than Breath. After 3.2 seconds the countdown shows 7 (6.8 rounded up),
        // and at exactly 10 it shows 0 with the soldier still alive.
        if (_underWater > Breath)
            OnDeadActionCalled(EDeadActionType.Drown);
        else if (_underWater > 0 && IsPlayerControlled)
            InformationUtil.SendCenterInformation(LocalizationManager.Format("WaterDrownCountDown", MathF.Ceiling(Breath - _underWater)));
    }

    public void FixedUpdate(float step)
    {
        if (!isDestroyed)
            Behavior?.FixedTick();
    }

    /// <summary>
    /// Only the local player has a killcam; with a bot as driver the cast yields null and nothing
    /// happens.
    /// </summary>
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
        // The driver has to hear of the death while it still drives this body, so control is
        // cleared last. The removal in between is not awaited.
        Behavior?.OnDeadActionCalled(deadActionType);
        ArmySystem.AsyncManualDestroy(CorpseSeconds).Forget("Removing the dead");
        ClearControl();
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        // The object is reused, and the next soldier must not start with part of his breath spent.
        _underWater = 0;
    }

    protected override IPawnBehavior CreatePlayerBehavior() => RecycleClassManager.Get<ArmyPlayerBehavior>();
    protected override IController CreateBot() => RecycleClassManager.Get<ArmyBotController>();

    private void Collapse()
    {
        // Keep the capsules active, since they drive the limbs. Disable the box, which would stay upright where the soldier stood.
        VehicleDetectionComponent detection = Entity.Get<VehicleDetectionComponent>()!;
        detection.AddHold(this);
        detection.Config.collider!.Enabled = false;

        foreach (SceneObject model in Container.weaponModels)
            model.Active = false;
        // A running animator would keep writing the pose of the bones and work against the
        // ragdoll.
        Container.character.animator!.Enabled = false;
        sceneObject!.Add<ArmyRagdoll>().Fall(Container.referenceManager.armyModules, Container.playerData.Velocity.Get());
    }

    private void HandleControllerColliderHit(ControllerHit hit)
    {
        Container.driver.OnColliderHit(hit);
        // Only the vehicle's speed along the contact normal counts, so one that scrapes past does
        // no harm. For example, 10 m/s at 60° to the normal gives 5 m/s, or 18 km/h, to compare
        // with the minimum. The soldier's own speed is ignored.
        if (!GameDataManager.OfflineMode.Get() || hit.Collider.AttachedBody is not { } hull ||
            Vector3.Dot(hull.GetPointVelocity(hit.Point), hit.Normal) * Conversions.KmhPerMetreASecond < DamageUtil.MinRamSpeedKmh ||
            hull.Transform.Root.Object.Get<VehicleInitSystem>() is not { IsDestroyed: false } vehicle || vehicle.OwnerTeam == ArmySystem.OwnerTeam)
            return;

        // The player leaves the body when it dies, and the displays of the battle are hidden until he has seen it fall.
        bool isPlayer = IsPlayerControlled;
        RunDown(vehicle.vehicleComponents.mainTankFire);
        if (isPlayer && isDestroyed)
            GameDialog.ShowToast(LocalizationManager.Label(LocalizationManager.Get("DeathReplay_DestroyedBy"), vehicle.VehicleInfo!.GetDisplayName()), KillerNoticeMs);
    }

    /// <summary>
    /// Deals the full defaultHP in both modes. Without hit points the death is called directly, and
    /// only for a vulnerable, living soldier. A vehicle without a gun passes null: he still dies,
    /// but no gun is told of the kill.
    /// </summary>
    private void RunDown(TankFire? driversGun)
    {
        if (GameDataManager.IsHpRequired)
        {
            ApplyHitBoxDamage(driversGun, bulletUID: 0, defaultHP);
        }
        else if (IsVulnerable && !isDestroyed)
        {
            // Report the driver's gun as an attacker first: the last attacker gets the kill.
            OnDamaged.Invoke(new OnDamagedCallback(driversGun, 0, defaultHP, transform!.Position));
            driversGun?.DestroyVehicle(ArmySystem);
            OnDeadActionCalled(EDeadActionType.Normal);
        }
    }
}
