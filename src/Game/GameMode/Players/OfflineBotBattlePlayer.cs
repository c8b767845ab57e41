/*
 * Gives a pooled bot a random profile in Init and builds a local bot unit for each life. BotTeam,
 * IsKeepWreckage and IsIdle must be set before CreateVehicle, because GetNewVehicle passes them on
 * at that moment. OnRecycled restores their defaults for the next user of the object.
 */
namespace Vantrel.Core;

/// <summary>A bot as a participant of a battle.</summary>
[LuaApi]
public sealed class OfflineBotBattlePlayer : AbstractBattlePlayer
{
    private const int Mottos = 20;

    public TeamManager.Team BotTeam { get; set; } = TeamManager.Team.none;

    /// <summary>Whether the bot's wrecks may stay.</summary>
    public bool IsKeepWreckage { get; set; }

    /// <summary>Whether the bot's units are practice targets: they never fight, and only aircraft move.</summary>
    public bool IsIdle { get; set; }

    public override void Init(int uid, string nickName, object? info)
    {
        base.Init(uid, nickName, info);
        AvatarInfo = new ClientAvatarInfo
        {
            avatar = PickOne(CrewManager.Instance.GetCrews())?.guid ?? "",
            avatarTitle = PickOne(AvatarTitleManager.Instance.GetAvatarTitles())?.guid ?? "",
            motto = LocalizationManager.Get($"BotMotto_{Rand.Game.Range(0, Mottos)}")
        };
    }

    public override bool IsLocalPlayer() => false;
    public override TeamManager.Team GetTeam() => BotTeam;

    public override void OnRecycled()
    {
        base.OnRecycled();
        BotTeam = TeamManager.Team.none;
        IsKeepWreckage = false;
        IsIdle = false;
    }

    protected override BaseInitSystem? GetNewVehicle(Vector3 position, Quaternion rotation, Action<BaseInitSystem> onPreBind)
    {
        if (VehicleInfo is null)
            return null;

        // Updated for each life, since the flag follows the vehicle. Bind shares this object with
        // the unit, so the flag is set before the unit is made.
        if (AvatarInfo is not null)
            AvatarInfo.nationFlag = VehicleInfo.GetFlagGuid();
        return CreateVehicleUtility.CreateLocalBot(VehicleInfo, position, rotation, BotTeam, IsKeepWreckage, IsIdle, onPreBind);
    }

    /// <summary>
    /// Null for an empty list, which Init turns into an empty guid.
    /// </summary>
    private static T? PickOne<T>(IReadOnlyList<T> all) where T : class => all.Count == 0 ? null : all[Rand.Game.Range(0, all.Count)];
}
