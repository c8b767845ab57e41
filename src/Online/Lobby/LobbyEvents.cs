using Network.Common;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Event;

/// <summary>The lobby has sent the list of rooms, which listeners may keep.</summary>
public sealed class NetworkRoomListEvent : IVtrEvent
{
    public List<IndexOneRoom> RoomList = [];

    public override void OnRecycled() => RoomList = [];
}

/// <summary>The player is about to enter a battle.</summary>
public sealed class NetworkRoomJoinedEvent : IVtrEvent;

/// <summary>The room has a password, and the player has sent none or a wrong one.</summary>
public sealed class NetworkRoomPasswordEvent : IVtrEvent
{
    public uint RoomUid;
}

public sealed class NetworkMatchInQueueEvent : IVtrEvent;

public sealed class NetworkMatchCancelQueueEvent : IVtrEvent;

/// <summary>Number of players who wait for a match, by the rank of their vehicles.</summary>
public sealed class NetworkMatchLobbyInfoEvent : IVtrEvent
{
    public int Rank13Player, Rank46Player, Rank79Player, Rank1012Player, Rank1316Player, Rank1720Player;
}

/// <summary>The server does not accept the version of this game.</summary>
public sealed class NetworkOldVersionEvent : IVtrEvent;

public sealed class NetworkMaintainEvent : IVtrEvent
{
    public bool IsMaintain;

    /// <summary>In seconds since 1970.</summary>
    public long StartTime, EndTime;
    public string Content = "";

    public override void OnRecycled() => (IsMaintain, StartTime, EndTime, Content) = (false, 0, 0, "");
}

/// <summary>The lobby has accepted the login.</summary>
public sealed class NetworkLoggedInEvent : IVtrEvent;

/// <summary>The player has not yet agreed to the rules for online play.</summary>
public sealed class NetworkRequireEulaEvent : IVtrEvent;

/// <summary>Another game has logged in as this player.</summary>
public sealed class NetworkRepeatedLogInEvent : IVtrEvent;

/// <summary>The lobby has sent the list of reported players, which listeners may keep.</summary>
public sealed class NetworkBeReportedListEvent : IVtrEvent
{
    public List<IndexBeReporter> BeReporters = [];

    public override void OnRecycled() => BeReporters = [];
}

/// <summary>The recording that a reviewer has requested is about to open.</summary>
public sealed class NetworkBeReportedCloseEvent : IVtrEvent;

/// <summary>The reviewer's verdict has been accepted.</summary>
public sealed class NetworkGameReportOpEvent : IVtrEvent;

public sealed class NetworkReceiveGlobalChatEvent : IVtrEvent;
