namespace Vantrel.Core;

public enum EUpgradeState { None = 0, Info = 1, Downloading = 2 }

public sealed class BattleChatSendEvent : IVtrEvent
{
    public string Message = "";
    public bool IsTeamOnly;
}

/// <summary>A text that pops up at a position on the map.</summary>
public sealed class BattlePopTextEvent : IVtrEvent
{
    public string Message = "";
    public Vector3 WorldPosition;
}

/// <summary>The player gives his vehicle up in an online battle.</summary>
public sealed class NetDestroyVehicleEvent : IVtrEvent;

/// <summary>Shows the modes that scripts have added.</summary>
public sealed class GameModeSelectLuaModeEvent : IVtrEvent;

/// <summary>The newest available version of the game.</summary>
public sealed class GameMainCheckVersionEvent : IVtrEvent
{
    public string Version = "";
}

public sealed class GameMainDownloadStateEvent : IVtrEvent
{
    public EUpgradeState UpgradeState;
}

public sealed class GameMainDownloadProgressEvent : IVtrEvent
{
    public string Info = "";
    public float Progress;
}

public sealed class NetworkBridgeOpenRoomListEvent : IVtrEvent;

public sealed class NetworkBridgeJoinMatchEvent : IVtrEvent;

/// <summary>Content that the player lacks for a design or a room.</summary>
public sealed class BridgeSharedContent
{
    public string Comment = "";
    public string Guid = "";
    public int Version;
}

/// <summary>Asks the workshop for missing contents.</summary>
public sealed class WorkshopBridgeQuerySharedContent : IVtrEvent
{
    public List<BridgeSharedContent> SharedContents = [];

    public override void OnRecycled() => SharedContents.Clear();
}

/// <summary>Closes the browser of shared designs.</summary>
public sealed class NetworkHideUgcMainUIEvent : IVtrEvent;

public sealed class ShowWorkshopDownloadListEvent : IVtrEvent;

public sealed class DeleteReplayFileEvent : IVtrEvent;

/// <summary>The player whom a report under review is about, and whether the reviewer may ban him.</summary>
public sealed class NetReportReplaySetDataEvent : IVtrEvent
{
    public string NickName = "";
    public bool IsShowBan;
}

public sealed class NetReportReplayAgreeBanEvent : IVtrEvent;

public sealed class NetReportReplayDisagreeBanEvent : IVtrEvent;

public sealed class NetReportReplayBanEvent : IVtrEvent;
