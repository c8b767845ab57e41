namespace Vantrel.Core;

[StoredName("Vantrel.Core.TakeControlVehicleSkillConfig")]
public sealed class TakeControlVehicleSkillConfig : AbstractPositiveSkillConfig
{
    /// <summary>Maximum distance in metres between the player's aim and the friend that is taken over.</summary>
    public float rangeFromAimPoint = 15;

    public override Texture? GetDefaultSkillIcon() => Icons.takeControlSkillIcon;

    public override string GetSkillDisplayName() => LocalizationManager.Get("TakeControlVehicle");

    public override string GetSkillDescription() => LocalizationManager.Get("TakeControlVehicleDescription");

    public override AbstractSkill GetInstance() => new TakeControlVehicleSkill();

    public override bool IsOfflineModeSkill() => true;
}

/// <summary>Lets the player take over a friend's vehicle. The player's own one waits where it is.</summary>
public sealed class TakeControlVehicleSkill : AbstractPositiveSkill<TakeControlVehicleSkillConfig>
{
    private const int MaxHits = 10;

    private VehicleInitSystem? _closestVehicle;

    protected override bool TryPrepareSkillPrerequisites()
    {
        _closestVehicle = GetPlayerView() is { } eye ? FindFriend(eye) : null;
        return PossessionService.CanPossess(Vehicle, _closestVehicle);
    }

    protected override void DoSkill()
    {
        Vehicle.thinkLogic ??= new TankBotTaskLogic(static tasks =>
        {
            tasks.AddHandler<TankNonMoveHandler>();
            tasks.AddTask<NonMoveTask>();
        });
        Vehicle.thinkLogic.hullFacing = Vehicle.InstanceMesh!.Transform.Forward;
        VehicleInitSystem own = Vehicle;
        PossessionService.Possess(own, _closestVehicle);

        // Tell the bot of the player's own vehicle to stay. Without an order, it could drive the vehicle into the fight.
        if (own.TryGetCommanderTask(out CommanderTask? order) && order.CommanderTaskType.Get() == ECommanderTaskType.None)
            own.SetCommanderTask(ECommanderTaskType.Move, own.GetPosition(), null);
    }

    private VehicleInitSystem? FindFriend(Transform eye)
    {
        Span<RayHit> hits = stackalloc RayHit[MaxHits];
        foreach (RayHit hit in hits[..Physics.RaycastAll(eye.Position, eye.Forward, hits, AimRange, RayUtil.FlightMask)])
        {
            VehicleInitSystem? found = VehicleDetectionComponent.TryGet(hit.Collider, out VehicleDetectionComponent? box)
                ? box.vehicle as VehicleInitSystem
                : FriendNear(hit.Point);
            if (found is { IsAlive: true } && found != Vehicle && found.OwnerTeam == Vehicle.OwnerTeam)
                return found;
        }

        return null;
    }

    private VehicleInitSystem? FriendNear(Vector3 point) => Vehicle.GetLivingFriends()
        .Where(friend => Vector3.Distance(friend.GetPosition(), point) <= Config.rangeFromAimPoint)
        .MinBy(friend => Vector3.Distance(friend.GetPosition(), point));
}

/// <summary>Returns the player to his own vehicle. Shown among the skills of a vehicle that was taken over, and always ready.</summary>
public sealed class BackToSourceVehicleSkill : StatusBuff, IPositiveSkill
{
    public bool IsInCd() => false;
    public float GetInitialCdRatio() => 1;
    public float GetCdPercentage() => 1;
    public float GetCdTime() => 0;
    public float GetNowCdTime() => 0;
    public void CompleteCoolDown(float ratio) { }
    public Texture? GetSkillIcon() => GameRoot.GlobalCoreConfig.builtInIconConfig.takeControlSkillIcon;
    public string GetSkillDisplayName() => LocalizationManager.Get("BackToSourceVehicle");

    public bool TryReleaseSkill()
    {
        PossessionService.Unpossess(EUnpossessReason.Manual);
        return true;
    }
}
