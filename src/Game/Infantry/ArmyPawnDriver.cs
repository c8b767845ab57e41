namespace Vantrel.Core.FPS;

/// <summary>Input of an <see cref="ArmyPawnDriver"/>: the player's or a bot's.</summary>
public interface IArmyPawnDriverHost
{
    /// <summary>Where the body is to face, in degrees; null leaves it as it is.</summary>
    float? BodyTargetYaw { get; }

    /// <summary>Where the weapon is to point; null leaves it as it is.</summary>
    Vector3? AimTarget { get; }
}

public struct ArmyPawnDriverConfig
{
    public ArmyComponentContainer container;
}

/// <summary>Updates a soldier, for player and bots alike: movement, rotation, weapon and aim.</summary>
public sealed class ArmyPawnDriver : GameComponent<ArmyPawnDriverConfig>
{
    /// <summary>In degrees a second.</summary>
    private const float BodyRotateSpeed = 720;

    /// <summary>Weight of the soldier's aim while he runs and while he slides, and seconds of the transition.</summary>
    private const float RunAimWeight = 0.3f, SlideAimWeight = 0.8f, WeightTransitionTime = 0.15f;

    public int CurrentWeaponId { get; private set; }
    public bool IsDead { get; private set; }
    public ArmyWeapon CurrentWeapon => Parts.weapons[CurrentWeaponId];

    private ArmyComponentContainer Parts => Config.container;

    public void Tick(float dt, IArmyPawnDriverHost host)
    {
        // While time stands still, the soldier keeps his pose, even in the middle of a step.
        if (dt <= 0)
            return;

        Parts.movementFSM.Update(dt);
        Parts.physicsController.Simulate(dt);

        // A vehicle may have run the soldier down during the move.
        if (IsDead)
            return;

        Parts.movementFSM.SyncPlayerData();
        Parts.referenceManager.FollowHeight(Parts.characterController.Height);
        if (host.BodyTargetYaw is { } yaw)
            RotateBodyTowards(dt, yaw);
        Parts.animationController.SyncLocomotion(Parts.playerData.Velocity.Get());
        CurrentWeapon.UpdateFSM(dt);
        if (host.AimTarget is { } point)
            Parts.rigIKController.SetAimTarget(point);
        ApplyIKWeights(Parts.movementFSM.CurrentStateId, CurrentWeapon.ReloadLeftHandIKWeight);
    }

    public void FixedTick(float fixedDt) => Parts.movementFSM.FixedUpdate(fixedDt);

    public void OnColliderHit(in ControllerHit hit) => Parts.movementFSM.OnColliderHit(hit);

    /// <summary>Changes to the weapon in this slot. The slots wrap around: after the last comes the first, and vice versa.</summary>
    public void SwitchWeapon(int id)
    {
        int count = Parts.weapons.Length;
        CurrentWeapon.fsm?.PutAway();
        CurrentWeaponId = (id % count + count) % count;
        Parts.ToggleTPSWeaponModel(CurrentWeaponId);
        Parts.playerData.CurrentWeapon.Set(CurrentWeapon.weaponData);
        CurrentWeapon.OnUseWeapon();
    }

    public void SupplyAmmunition()
    {
        foreach (ArmyWeapon weapon in Parts.weapons)
            weapon.SupplyAmmunition();
    }

    public void Die()
    {
        IsDead = true;
        CurrentWeapon.fsm?.PutAway();
        Parts.movementFSM.Fire(EMoveTrigger.DeadEnter);
        Parts.rigIKController.SetIKActive(false);
        Parts.weaponPivotController.SetEnabled(false);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        (CurrentWeaponId, IsDead) = (0, false);
    }

    private void RotateBodyTowards(float dt, float targetYaw)
    {
        if (Parts.playerData.CanControl)
            transform!.Rotation = Turn.Euler(0, Turn.Towards(Turn.Angles(transform.Rotation).Y, targetYaw, BodyRotateSpeed * dt), 0);
    }

    private void ApplyIKWeights(EArmyMoveState moveState, float reloadLeftHandIKWeight)
    {
        Parts.rigIKController.SetHandIKWeights(reloadLeftHandIKWeight, WeightTransitionTime);
        Parts.rigIKController.SetAimWeight(moveState switch { EArmyMoveState.Run => RunAimWeight, EArmyMoveState.Slide => SlideAimWeight, _ => 1 }, WeightTransitionTime);
    }
}
