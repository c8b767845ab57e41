using Network.Battle;
using Network.Common;

namespace Vantrel.Server;

/// <summary>One who takes part in a battle: a bot, or a <see cref="HumanPlayer"/>.</summary>
internal class Combatant(uint id, string nickName, ETeam team)
{
    public uint Id => id;
    public string NickName => nickName;
    public ETeam Team => team;

    /// <summary>The present vehicle, or the wreck of the last one; null before the first.</summary>
    public BattleVehicle? Vehicle { get; set; }

    public bool IsAlive => Vehicle is { IsDestroyed: false };

    /// <summary>In this battle, while their vehicle was still there.</summary>
    public int Kills { get; set; }
    public int Damage { get; set; }

    /// <summary>In the battle's time; so are all times here.</summary>
    public double LostAt { get; set; } = double.NegativeInfinity;
    public double AircraftLostAt { get; set; } = double.NegativeInfinity;

    public PlayerScore ToScore() => new() { PlayerId = id, Kills = Kills, Damage = Damage };

    public virtual BattlePlayerState ToState() => new() { PlayerId = id, NickName = nickName, Team = team, IsBot = true, Avatar = new AvatarInfo(), Kills = Kills, Damage = Damage };
}

/// <summary>A player with a game of their own.</summary>
/// <param name="order">Counts what happens in the room, see <see cref="BattleRoom"/>.</param>
internal sealed class HumanPlayer(uint id, string nickName, ETeam team, IPeer link, string userKey, UserRole role, AvatarInfo avatar, int order) : Combatant(id, nickName, team)
{
    public IPeer Link => link;
    public string UserKey => userKey;
    public UserRole Role => role;
    public int JoinedOrder { get; } = order;

    /// <summary>Whoever has the lowest one decides about hits. Silence costs the place.</summary>
    public int Seniority { get; set; } = order;
    public double LastHeartbeatAt { get; set; }

    /// <summary>Its last sign of life is too old: others do its work.</summary>
    public bool IsUnresponsive { get; set; }

    /// <summary>
    /// Its game decided about hits until it fell silent. Until it has heard that another one does so now, its word still counts: otherwise
    /// it alone would see the wrecks of vehicles that go on for everybody else.
    /// </summary>
    public double AuthorityUntil { get; set; } = double.NegativeInfinity;

    /// <summary>Its game is to say where vehicles may enter.</summary>
    public bool IsAskedForPlaces { get; set; }

    /// <summary>What they brought to a match.</summary>
    public List<VehicleQueue> Queue { get; } = [];

    /// <summary>Where they want to return.</summary>
    public string PickedZone { get; set; } = "";

    public override BattlePlayerState ToState() => new() { PlayerId = Id, NickName = NickName, Team = Team, Avatar = avatar, Kills = Kills, Damage = Damage };
}
