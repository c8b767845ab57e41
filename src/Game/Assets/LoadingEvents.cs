namespace Vantrel.Core;

/// <summary>The file that is being loaded. There is one object for the whole run: receivers may keep it and read it again.</summary>
public sealed class ProgressLoadingDetail
{
    public string Detail = "";
}

public sealed class ProgressLoadingEvent : IVtrEvent
{
    public int CurrentLoadIndex;
    public int MaxLoadCount;

    /// <summary>The text key of the current step.</summary>
    public string Information = "";
    public ProgressLoadingDetail Detail = new();
}

/// <summary>Shows or hides the whole loading screen.</summary>
public sealed class ProgressLoadingShowBackgroundEvent : IVtrEvent
{
    public bool ShowBackground;
}
