namespace Vantrel.Core.Interface;

/// <summary>Whether a save of this name is to be listed.</summary>
public delegate bool FilterLoadName(string name);

/// <summary>A screen whose contents can be saved and loaded. It gets its panels from the main overlay.</summary>
public interface ILoadSaveHandler
{
    /// <summary>The saves that are listed now, as <see cref="RefreshLoadList"/> left them.</summary>
    List<string> FilterLoadNames { get; }

    /// <param name="index">Counted in <see cref="FilterLoadNames"/>, as below.</param>
    void HandleDelete(int index);
    void HandleLoad(int index);
    void HandleSave(string name);
    void HandleOnSaveVisibilityChanged(bool visible);
    void HandleOnLoadVisibilityChanged(bool visible);
    void RefreshLoadList(FilterLoadName filter);

    /// <summary>What the player finds in the field when the save panel opens.</summary>
    string GetDefaultSaveName();
}
