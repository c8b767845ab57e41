namespace Vantrel.Core;

/// <summary>
/// Determines four times a second which units are revealed to both sides, and which enemies the player's side has spotted. Units in smoke
/// are neither revealed nor spotted.
/// </summary>
public sealed class VisionPlugin : GameModePlugin
{
    private readonly HashSet<BaseInitSystem> _revealed = [], _spotted = [], _undrawn = [];

    /// <summary>Game time at which each reveal ends.</summary>
    private readonly Dictionary<BaseInitSystem, float> _revealExpiry = [];

    /// <summary>The instance of the running mode. Without one, each unit's <see cref="Identity"/> decides whether it is hidden.</summary>
    public static VisionPlugin? Instance { get; private set; }

    /// <summary>Reveals a unit to both sides for this many seconds. A longer earlier reveal stays.</summary>
    public void Reveal(BaseInitSystem? vehicle, float duration)
    {
        if (vehicle is not null)
            _revealExpiry[vehicle] = MathF.Max(_revealExpiry.GetValueOrDefault(vehicle), GameTime.Now + duration);
    }

    /// <summary>Reports the result of a unit's occlusion culling. The player's own unit cannot spot a unit behind a hill.</summary>
    public void SetRenderVisible(BaseInitSystem vehicle, bool visible)
    {
        if (visible)
            _undrawn.Remove(vehicle);
        else
            _undrawn.Add(vehicle);
    }

    public bool IsRenderVisible(BaseInitSystem? vehicle) => vehicle is not null && !_undrawn.Contains(vehicle);

    public bool IsVisibleToTeam(BaseInitSystem? target, TeamManager.Team team) => target is not null &&
        (team == target.OwnerTeam || GameDataManager.showEnemyTag || _revealed.Contains(target) || team == GameDataManager.PlayerTeam && _spotted.Contains(target));

    public override void Update(float deltaTime)
    {
        if (!IsRunning)
            return;

        _revealed.Clear();
        _spotted.Clear();
        ApplyReveals();

        // Players between two lives have no unit, and spot only through the gunners of their side.
        UpdateSpotting(GameDataManager.PlayerTeam, LocalPlayerController.Instance?.Pawn?.InitSystem);
    }

    protected override void OnStart()
    {
        Instance = this;
        Listen(GameEventManager.OnNewVehicleRemoved, OnRemoved);
    }

    protected override void OnStop()
    {
        _revealed.Clear();
        _spotted.Clear();
        _revealExpiry.Clear();
        _undrawn.Clear();
        Instance = null;
    }

    private void ApplyReveals()
    {
        foreach ((BaseInitSystem vehicle, float until) in _revealExpiry)
        {
            if (!vehicle.IsAlive || GameTime.Now > until)
                _revealExpiry.Remove(vehicle);
            else if (!vehicle.IsInSmoke())
                _revealed.Add(vehicle);
        }
    }

    /// <summary>
    /// Spots enemies through the player's own unit and the gunners of his side. A commander without a unit of
    /// his own spots all enemies on the ground that his units light up; while he drives, he would see them through hills.
    /// </summary>
    private void UpdateSpotting(TeamManager.Team team, BaseInitSystem? player)
    {
        Transform? eye = player?.GetBotPoint();
        IRtsMinimapSource? command = player is null ? GameModeManager.Instance.GetGameMode() as IRtsMinimapSource : null;
        foreach (Identity identity in Identity.GlobalTeamList)
        {
            if (identity.baseInitSystem is not { IsAlive: true } vehicle)
                continue;

            if (vehicle.OwnerTeam == team)
            {
                if (vehicle is VehicleInitSystem { thinkLogic.SpottedTarget: { } target } && IsSpottable(target, team))
                    _spotted.Add(target);
            }
            else if (IsSpottable(vehicle, team) && (command?.IsInRangeOfSight(vehicle.GetPosition()) ?? IsSeenFrom(eye, player, vehicle)))
            {
                _spotted.Add(vehicle);
            }
        }
    }

    private bool IsSeenFrom(Transform? eye, BaseInitSystem? player, BaseInitSystem vehicle) => IsRenderVisible(vehicle) &&
        eye is not null && vehicle.GetBotPoint() is { } point && Vector3.Distance(eye.Position, point.Position) <= LockUtil.RangeOfSight(player!, vehicle);

    private bool IsSpottable(BaseInitSystem vehicle, TeamManager.Team team) =>
        vehicle.IsAlive && vehicle.OwnerTeam != team && !_revealed.Contains(vehicle) && !vehicle.IsInSmoke();

    private void OnRemoved(BaseInitSystem vehicle)
    {
        _revealed.Remove(vehicle);
        _spotted.Remove(vehicle);
        _revealExpiry.Remove(vehicle);
        _undrawn.Remove(vehicle);
    }
}
