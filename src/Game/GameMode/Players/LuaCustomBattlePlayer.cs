/*
 * Lets a script's table decide whether the player is local and what unit each life gets. Setting
 * LuaClass wraps the table in a Bridge, to which IsLocalPlayer and GetNewVehicle pass their calls.
 * The team comes from BotTeam instead.
 */
namespace Vantrel.Core;

/// <summary>Methods that a script's table provides for a participant.</summary>
public interface ILuaCustomBattlePlayer
{
    bool IsLocalPlayer();
    BaseInitSystem? GetNewVehicle(Vector3 position, Quaternion rotation, Action<BaseInitSystem> onPreBind);
}

/// <summary>A participant whose units a script makes.</summary>
[LuaApi]
public sealed class LuaCustomBattlePlayer : AbstractBattlePlayer
{
    private Bridge? _bridge;

    public TeamManager.Team BotTeam { get; set; }

    /// <summary>The table with the methods IsLocalPlayer and GetNewVehicle.</summary>
    public LuaTable? LuaClass
    {
        get => _bridge?.Table;
        set => _bridge = value is null ? null : new Bridge(value);
    }

    public override bool IsLocalPlayer() => _bridge?.IsLocalPlayer() ?? false;
    public override TeamManager.Team GetTeam() => BotTeam;

    [NotForLua]
    public override void OnRecycled()
    {
        base.OnRecycled();
        // The pooled object must not carry one script's table over to its next user.
        LuaClass = null;
        BotTeam = TeamManager.Team.none;
    }

    /// <summary>
    /// Without a table there is no unit, so LuaClass must be set before CreateVehicle.
    /// </summary>
    protected override BaseInitSystem? GetNewVehicle(Vector3 position, Quaternion rotation, Action<BaseInitSystem> onPreBind) =>
        _bridge?.GetNewVehicle(position, rotation, onPreBind);

    private sealed record Bridge(LuaTable Table) : ILuaCustomBattlePlayer
    {
        /// <summary>
        /// The method's own name is the key in the table, so renaming it changes what scripts must
        /// provide.
        /// </summary>
        public bool IsLocalPlayer() => Table.Ask(nameof(IsLocalPlayer), otherwise: false);

        public BaseInitSystem? GetNewVehicle(Vector3 position, Quaternion rotation, Action<BaseInitSystem> onPreBind) =>
            Table.Ask<Vector3, Quaternion, Action<BaseInitSystem>, BaseInitSystem?>(nameof(GetNewVehicle), position, rotation, onPreBind, null);
    }
}
