/*
 * Turns a login message into a player session and ends such sessions. LogInAsync awaits
 * IdentifyAsync, which checks the version, maintenance, identity and ban. It then replaces any
 * older session with the same key without awaiting again. LogOut undoes all that a session holds,
 * and the maintenance and expulsion code calls it too. _players holds the sessions by user key,
 * while _checks, _expulsions and _expelled catch a player who is expelled while the check is
 * awaited.
 */
using System.Security.Cryptography;
using System.Text;
using GServerSharedLibs.Lib;
using Network.Common;
using Network.Lobby;

namespace Vantrel.Server;

// Login and logout.
public sealed partial class Lobby
{
    private readonly Dictionary<string, LobbyPeer> _players = [];

    /// <summary>
    /// Players who were expelled while logins were being checked, as such a check may have passed before the reason was stored. The order
    /// tells which logins began only after the expulsion.
    /// </summary>
    private readonly Dictionary<string, (ErrorCode Reason, int Order)> _expelled = [];
    private int _checks, _expulsions;

    private async Task LogInAsync(LobbyPeer peer, CmdLogIn login)
    {
        if (peer.IsLoggingIn)
            return;

        peer.IsLoggingIn = true;
        _checks++;
        // Expulsions are numbered upwards. If this is 2, an expulsion with number 3 came during
        // the check and refuses the login, while number 2 came before it and does not.
        int before = _expulsions;
        ErrorCode refusal;
        LobbyUser? user;
        try
        {
            (refusal, user) = await IdentifyAsync(login);
            if (user is not null && _expelled.TryGetValue(user.Key, out (ErrorCode Reason, int Order) expulsion) && expulsion.Order > before)
                (refusal, user) = (expulsion.Reason, null);
        }
        finally
        {
            peer.IsLoggingIn = false;
            // Without a check under way, no login can rest on an outdated result, so the entries
            // can go.
            if (--_checks == 0)
                _expelled.Clear();
        }

        if (peer.IsGone)
            return;

        if (user is null)
        {
            peer.Send(new RspLogIn { ErrorCode = refusal });
            return;
        }

        // End the peer's own session first. Otherwise a second login with the same key would find
        // this very peer below and close its link.
        LogOut(peer);
        if (_players.TryGetValue(user.Key, out LobbyPeer? elsewhere))
        {
            // A returning game does not displace a session on another device, but any other login
            // does.
            if (login.IsReturning && elsewhere.User!.Device != user.Device)
            {
                peer.Send(new RspLogIn { ErrorCode = ErrorCode.ErrorCodeLoginAlready });
                return;
            }

            // This also frees the key, as Add below throws on a duplicate.
            LogOut(elsewhere);
            elsewhere.Send(new RspLogIn { ErrorCode = ErrorCode.ErrorCodeLoginAlready });
            elsewhere.Link.CloseGracefully();
        }

        if (login.AvatarInfo is { } avatar)
        {
            MessageBounds.ClampAvatarInfo(avatar);
            user.Avatar = avatar;
        }

        user.Subnet = peer.Link.Subnet;
        peer.User = user;
        peer.Link.IsAuthenticated = true;
        _players.Add(user.Key, peer);
        peer.Send(new RspLogIn { ErrorCode = ErrorCode.ErrorCodeSuccess, UserProfile = new UserProfile { IsLogIn = true, NickName = user.NickName } });
    }

    /// <summary>
    /// Does nothing without a session, so callers need not check for one.
    /// </summary>
    private void LogOut(LobbyPeer peer)
    {
        if (peer.User is not { } user)
            return;

        _match.Leave(peer);
        peer.Room?.ReleaseSlot(user);
        peer.IsInChat = false;
        peer.User = null;
        peer.Link.IsAuthenticated = false;
        _players.Remove(user.Key);
        _chunks.Forget(user);
    }

    private async Task<(ErrorCode Refusal, LobbyUser? User)> IdentifyAsync(CmdLogIn login)
    {
        if (login.AppVerInfo is not { } version || !MessageBounds.IsValid(version) || login.LoginLogInAccount is not { } account)
            return (ErrorCode.ErrorCodeInvalidParam, null);
        if (version.LobbyLibVersion < LibVersion.LobbyMinVersion || version.BattleLibVersion < LibVersion.BattleMinVersion || version.AuthVersion != LibVersion.AuthVersion)
            return (ErrorCode.ErrorCodeInvalidVersion, null);
        if (IsMaintained(_time.GetUtcNow()))
            return (ErrorCode.ErrorCodeServerMaintain, null);

        LobbyUser user;
        MessageBounds.ClampLogInAccount(account);

        // Only a digest is kept: anybody who knows a guest's device ID could play as that guest.
        byte[] digest = SHA256.HashData(Encoding.UTF8.GetBytes(account.DeviceUid));
        // The first 16 bytes become 32 hex digits; the next two choose the guest's number.
        string device = Convert.ToHexStringLower(digest.AsSpan(0, 16));
        // A token takes precedence: if it is refused, the player does not become a guest instead.
        if (account.AccessToken.Length > 0)
        {
            LoginCheck check = await _accounts.CheckLoginAsync(account.AccessToken, device);
            if (check.Refusal != ErrorCode.ErrorCodeSuccess)
                return (check.Refusal, null);
            user = new LobbyUser(LobbyUser.AccountPrefix + check.UserId, MessageBounds.Clamp(check.NickName, MessageBounds.NICK_NAME), check.Role)
            {
                Since = check.Since,
                Device = device
            };
        }
        else if (account.DeviceUid.Length > 0)
        {
            string key = "guest:" + device;
            user = new LobbyUser(key, NameGuest(key, BitConverter.ToUInt16(digest, 16)), UserRole.Guest) { Device = device };
        }
        else
        {
            return (ErrorCode.ErrorCodeInvalidUser, null);
        }

        return await _reports.IsBannedAsync(user) ? (ErrorCode.ErrorCodeBanUser, null) : (ErrorCode.ErrorCodeSuccess, user);
    }

    /// <summary>Gives a guest the same name each time, unless another player has it just now.</summary>
    private string NameGuest(string key, int number)
    {
        string name;
        // 65,535 becomes 5535, so the name is "Guest 5535", or "Guest 5536" if that is taken. The
        // number is not reduced again, so "Guest 10000" follows "Guest 9999".
        number %= 10_000;
        do
            name = $"Guest {number++:0000}";
        while (Players.Any(player => player.User!.NickName == name && player.User.Key != key));
        return name;
    }
}
