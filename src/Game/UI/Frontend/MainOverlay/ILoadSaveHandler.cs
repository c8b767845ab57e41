namespace Vantrel.Core.Interface;

/// <summary>Decides whether a save is listed.</summary>
public delegate bool FilterLoadName(string name);

/// <summary>Saves and loads the content of a screen, usually through the panels of the main overlay.</summary>
public interface ILoadSaveHandler
{
    /// <summary>Names of the listed saves, as of the last <see cref="RefreshLoadList"/>.</summary>
    List<string> FilterLoadNames { get; }

    /// <param name="index">Index in <see cref="FilterLoadNames"/>, as for <see cref="HandleLoad"/>.</param>
    void HandleDelete(int index);
    void HandleLoad(int index);
    void HandleSave(string name);
    void HandleOnSaveVisibilityChanged(bool visible);
    void HandleOnLoadVisibilityChanged(bool visible);
    void RefreshLoadList(FilterLoadName filter);

    /// <summary>Initial text of the field for the name of a new save.</summary>
    string GetDefaultSaveName();
}
