namespace Vantrel.Core;

// The player's radio commands, and the friendly vehicles that follow them.
public sealed partial class VehiclePlayerBehavior
{
    private const int MAX_CONTROL_COUNT = 3;
    private const float MaxOrderDistance = 5000;
    private const int OrderMask = SceneLayers.EnvironmentMasks | 1 << SceneLayers.HitBoxAABBLayer;

    private readonly List<BaseInitSystem> _beCommandedVehicles = [];

    private void HandleClientTacticActionClickEvent(ClientTacticActionClickEvent click)
    {
        EClientTacticAction action = click.ClientTacticAction;
        bool isOffline = GameDataManager.OfflineMode.Get();
        Vector3? position = isOffline && action == EClientTacticAction.Attack ? PointInSight() : null;
        if (isOffline && action == EClientTacticAction.Attack && position is null)
            return;

        Crew.PlayVoice(CrewVoiceManager.CrewVoiceType.TacticalCommand, (int)action - 1, forcePlay: true);
        if (!isOffline)
            return;

        string sentence = "";
        switch (action)
        {
            case EClientTacticAction.Attack when GatherFollowers():
                GiveOrder(ECommanderTaskType.Attack, position!.Value);
                sentence = LocalizationManager.Get("CommandAttackToPosition");
                break;
            case EClientTacticAction.Defence when GatherFollowers():
                GiveOrder(ECommanderTaskType.Defence);
                sentence = LocalizationManager.Get("CommandDefenceToPosition");
                break;
            case EClientTacticAction.FollowMe when GatherFollowers():
                GiveOrder(ECommanderTaskType.Follow, leader: Vehicle.GetBotPoint());
                SetupFollowFormation();
                break;
            case EClientTacticAction.CancelCommands:
                ReleaseFollowers();
                break;
        }

        InformationUtil.SendCommandInformation(action, sentence);
    }

    /// <summary>Selects the nearest friends that take orders, and replaces lost ones. False if there are none.</summary>
    private bool GatherFollowers()
    {
        _beCommandedVehicles.RemoveAll(static follower => !follower.Exists() || !follower.TryGetCommanderTask(out _));
        Vector3 here = Vehicle.GetPosition();
        BaseInitSystem[] friends = [.. Vehicle.GetLivingFriends().Where(static friend => friend.TryGetCommanderTask(out _)).Except(_beCommandedVehicles)
            .OrderBy(friend => Vector3.DistanceSquared(friend.GetPosition(), here))];
        _beCommandedVehicles.AddRange(friends.Take(MAX_CONTROL_COUNT - _beCommandedVehicles.Count));
        return _beCommandedVehicles.Count > 0;
    }

    /// <summary>The point at which the player looks, or null. Ignores the player's own vehicle, which may be in the way.</summary>
    private Vector3? PointInSight()
    {
        if (Parts.mainCamera?.Transform is not { } eye)
            return null;

        Span<RayHit> hits = stackalloc RayHit[4];
        foreach (RayHit hit in hits[..Physics.RaycastAll(eye.Position, eye.Forward, hits, MaxOrderDistance, OrderMask)])
        {
            if (hit.Collider?.Transform.Root != Vehicle.Anchor.Root)
                return hit.Point;
        }

        return null;
    }

    private void GiveOrder(ECommanderTaskType order, Vector3 position = default, Transform? leader = null)
    {
        foreach (BaseInitSystem follower in _beCommandedVehicles)
        {
            if (follower.Exists())
                follower.SetCommanderTask(order, position, leader);
        }
    }

    private void SetupFollowFormation()
    {
        if (_beCommandedVehicles.Count < 2)
            return;

        GroundSquadManager.Instance.SetMembers(_beCommandedVehicles);
        GroundSquadManager.Instance.ApplyFormationToFollowTasks(Vehicle.GetBotPoint());
    }

    private void ReleaseFollowers()
    {
        GiveOrder(ECommanderTaskType.None);
        _beCommandedVehicles.Clear();
        if (GroundSquadManager.IsValid)
            GroundSquadManager.Instance.Disband();
    }
}
