using Network.Common;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Event;

// What the lobby has said, for the screens of rooms, matches, chat and reviews.

/// <summary>The list is the listener's to keep.</summary>
public sealed class NetworkRoomListEvent : IVtrEvent
{
    public List<IndexOneRoom> RoomList = [];

    public override void OnRecycled() => RoomList = [];
}

/// <summary>The player is on the way into a battle.</summary>
public sealed class NetworkRoomJoinedEvent : IVtrEvent;

/// <summary>The room that the player wants to join has a password, and what he sent is not it.</summary>
public sealed class NetworkRoomPasswordEvent : IVtrEvent
{
    public uint RoomUid;
}

public sealed class NetworkMatchInQueueEvent : IVtrEvent;

public sealed class NetworkMatchCancelQueueEvent : IVtrEvent;

/// <summary>How many wait for a match, by the rank of their vehicles.</summary>
public sealed class NetworkMatchLobbyInfoEvent : IVtrEvent
{
    public int Rank13Player, Rank46Player, Rank79Player, Rank1012Player, Rank1316Player, Rank1720Player;
}

/// <summary>This game is too old for the server.</summary>
public sealed class NetworkOldVersionEvent : IVtrEvent;

public sealed class NetworkMaintainEvent : IVtrEvent
{
    public bool IsMaintain;

    /// <summary>In seconds since 1970, like the end.</summary>
    public long StartTime, EndTime;
    public string Content = "";

    public override void OnRecycled() => (IsMaintain, StartTime, EndTime, Content) = (false, 0, 0, "");
}

/// <summary>The lobby has let the player in, for the first time or after a lost line.</summary>
public sealed class NetworkLoggedInEvent : IVtrEvent;

/// <summary>The player has not yet agreed to the rules of playing with others.</summary>
public sealed class NetworkRequireEulaEvent : IVtrEvent;

/// <summary>Somebody has signed in elsewhere as this player.</summary>
public sealed class NetworkRepeatedLogInEvent : IVtrEvent;

/// <summary>The list is the listener's to keep.</summary>
public sealed class NetworkBeReportedListEvent : IVtrEvent
{
    public List<IndexBeReporter> BeReporters = [];

    public override void OnRecycled() => BeReporters = [];
}

/// <summary>The recording that a reviewer asked for is about to open.</summary>
public sealed class NetworkBeReportedCloseEvent : IVtrEvent;

/// <summary>The reviewer's vote counts.</summary>
public sealed class NetworkGameReportOpEvent : IVtrEvent;

public sealed class NetworkReceiveGlobalChatEvent : IVtrEvent;
