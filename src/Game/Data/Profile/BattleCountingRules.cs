namespace Vantrel.Core;

/// <summary>
/// Defines what counts in the player's statistics. Rewards, friendship, titles, the profile and the account all use these rules, so that
/// they agree on every battle, life and hit.
/// </summary>
public static class BattleCountingRules
{
    /// <summary>The clock of battles and of playing time, in seconds.</summary>
    public static double Now => GameTime.Played;

    /// <summary>Whether the current or last game mode gives rewards.</summary>
    public static bool IsBattle => GameModeManager.Instance.HasBattleReward();

    /// <summary>
    /// Whether the result of the battle counts for the player. A room can also be entered when its battle is over, and then the result
    /// belongs to others. If the player has returned to his own battle, his earlier damage counts.
    /// </summary>
    public static bool HasFought =>
        IsBattle && (GameDataManager.OfflineMode.Get() || GameModeManager.Instance.TryGetMainPlayer(out AbstractBattlePlayer? player) && (player.VehicleInfo is not null || player.GetTotalDamage() > 0));

    /// <summary>Whether the time with this unit counts as one of the player's lives.</summary>
    public static bool CountsAsLife(BaseInitSystem unit) => IsBattle && !unit.SkipBattleRecord;

    /// <summary>
    /// Whether a shot at this unit counts as a hit or a kill: it must be alive and not a friend. Charges that blow up their own vehicle
    /// count as well, and a unit without a team, as in the garage, has no friends.
    /// </summary>
    public static bool CountsAsHit(IBaseFireSystem? weapon, BaseInitSystem unit) => unit.basePawn is { isDestroyed: false } &&
        (weapon is VehicleSelfExplosionFireSystem || unit.OwnerTeam == TeamManager.Team.none || weapon?.baseInitSystem?.OwnerTeam != unit.OwnerTeam);
}
