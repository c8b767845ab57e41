namespace Vantrel.Core;

/// <summary>Raised when the player has signed in on the start screen.</summary>
public sealed class LoginEvent : IVtrEvent
{
    public string Account = "";
}

/// <summary>Raised when the game continues without an account.</summary>
public sealed class LoginSkipEvent : IVtrEvent;

/// <summary>Raised when the player presses the play button of the start screen.</summary>
public sealed class LoginPlayEvent : IVtrEvent;

public sealed class GameMainCommonShowLoadingEvent : IVtrEvent
{
    public string CommonInfo = "";

    /// <summary>Action of the cancel button; null for no button.</summary>
    public Action? Cancel;

    public override void OnRecycled() => (CommonInfo, Cancel) = ("", null);
}

public sealed class GameMainCommonHideLoadingEvent : IVtrEvent;

/// <summary>Raised when the player asks for the list of modes, or has picked one from it.</summary>
public sealed class GameMainToggleModeMiscUIEvent : IVtrEvent
{
    public bool IsVisible;
}

public sealed class GameMainPickedModeMiscEvent : IVtrEvent;
