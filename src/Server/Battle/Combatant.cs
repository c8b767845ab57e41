using Network.Battle;
using Network.Common;

namespace Vantrel.Server;

/// <summary>A participant in a battle: a bot, or a <see cref="HumanPlayer"/>.</summary>
internal class Combatant(uint id, string nickName, ETeam team)
{
    public uint Id => id;
    public string NickName => nickName;
    public ETeam Team => team;

    /// <summary>The present or last vehicle; null before the first.</summary>
    public BattleVehicle? Vehicle { get; set; }

    public bool IsAlive => Vehicle is { IsDestroyed: false };

    /// <summary>Kills in this battle that count for the score list.</summary>
    public int Kills { get; set; }
    public int Damage { get; set; }

    /// <summary>Battle time of the last loss. All times of a combatant are battle times.</summary>
    public double LostAt { get; set; } = double.NegativeInfinity;
    public double AircraftLostAt { get; set; } = double.NegativeInfinity;

    public PlayerScore ToScore() => new() { PlayerId = id, Kills = Kills, Damage = Damage };

    public virtual BattlePlayerState ToState() =>
        new() { PlayerId = id, NickName = nickName, Team = team, IsBot = true, Avatar = new AvatarInfo(), Kills = Kills, Damage = Damage };
}

/// <summary>A player, connected through their game.</summary>
/// <param name="order">Order of joining, see <see cref="BattleRoom"/>.</param>
internal sealed class HumanPlayer(uint id, string nickName, ETeam team, IPeer link, string userKey, UserRole role, AvatarInfo avatar, int order) : Combatant(id, nickName, team)
{
    public IPeer Link => link;
    public string UserKey => userKey;
    public UserRole Role => role;
    public int JoinedOrder { get; } = order;

    /// <summary>
    /// Of the games that respond, the one with the lowest value decides about hits. A game that responds again after a silence gets the highest
    /// value.
    /// </summary>
    public int Seniority { get; set; } = order;
    public double LastHeartbeatAt { get; set; }

    /// <summary>Whether the last heartbeat is too old, so that others do the work of this game.</summary>
    public bool IsUnresponsive { get; set; }

    /// <summary>
    /// End of the grace period of a former host. Until its game has heard of its successor, its reports still count: otherwise it alone would
    /// see the wrecks of vehicles that are alive for everybody else.
    /// </summary>
    public double AuthorityUntil { get; set; } = double.NegativeInfinity;

    /// <summary>Whether the game was asked for the spawn points.</summary>
    public bool IsAskedForPlaces { get; set; }

    /// <summary>Vehicles that the player has for a match.</summary>
    public List<VehicleQueue> Queue { get; } = [];

    /// <summary>Capture zone where the player wants to enter.</summary>
    public string PickedZone { get; set; } = "";

    public override BattlePlayerState ToState() => new() { PlayerId = Id, NickName = NickName, Team = Team, Avatar = avatar, Kills = Kills, Damage = Damage };
}
