using GServerCrossPlatformGameImplSharedLibs.Message;
using GServerSharedLibs.Lib;
using Network.Common;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Extension;

/// <summary>
/// Identifies this player to lobby and battle servers. These connections are not encrypted, so neither password nor access token may
/// travel there: the lobby gets a single-use ticket, and the battle server accepts only one that the lobby has signed.
/// </summary>
public static class ClientCommonExtension
{
    public static AppVerInfo GetAppVersion() => new()
    {
        BattleLibVersion = LibVersion.BattleVersion,
        LobbyLibVersion = LibVersion.LobbyVersion,
        AppVersion = GameDataManager.LocalDisplayVersion,
        AuthVersion = LibVersion.AuthVersion
    };

    /// <param name="ticket">Empty for a guest.</param>
    public static LogInAccount GetLogInAccount(string ticket) => new()
    {
        DeviceUid = GetDeviceUid(),
        AccessToken = ticket
    };

    public static AccountInfo GetAccountInfo() => new()
    {
        DeviceUid = GetDeviceUid(),
        NickName = CommonDataManager.Instance.GetNickName()
    };

    /// <summary>Players without a chosen flag show that of their country, if the game has it.</summary>
    public static AvatarInfo GetAvatarInfo()
    {
        ClientAvatarInfo avatar = CommonDataManager.Instance.GetAvatarInfo();
        string flag = avatar.nationFlag;
        if (flag.Length == 0 && FlagManager.IsValid && FlagManager.Instance.TryGetFlagFromIso(FlagManager.Instance.GetClientIso(), out Flag? own))
            flag = own.guid;
        var info = new AvatarInfo
        {
            Avatar = avatar.avatar,
            AvatarSkinIndex = avatar.avatarSkinIndex,
            AvatarFrame = avatar.avatarFrame,
            AvatarBackground = avatar.avatarBackground,
            AvatarTitle = avatar.avatarTitle,
            Motto = avatar.motto,
            NationFlag = flag
        };
        MessageBounds.ClampAvatarInfo(info);
        return info;
    }

    public static Region GetRegion(string language) => language switch
    {
        "zh" => Region.RegionChina,
        "ja" or "ko" => Region.RegionAsia,
        "en" or "fr" or "de" or "it" or "ru" => Region.RegionEurope,
        "pt" or "es" => Region.RegionAmerica,
        _ => Region.RegionOther
    };

    private static string GetDeviceUid() => Servers.Current is { } server ? DeviceIdentity.For(server) : "";
}
