using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>Saves a ban list under a name, and loads saved lists.</summary>
/// <param name="banned">The list in use.</param>
/// <param name="onChanged">Called after a change of the current list or of the saved ones, to save the profile.</param>
/// <param name="alive">Cancelled when the screen closes.</param>
internal sealed class SavedBanLists(List<string> banned, Action onChanged, CancellationToken alive) : ILoadSaveHandler
{
    private List<CommonData.BanPickSaveInfo> _listed = [];
    private string _lastName = "";

    public List<string> FilterLoadNames { get; private set; } = [];

    private static List<CommonData.BanPickSaveInfo> Saves => CommonDataManager.Instance.GetBpSaveInfoList();

    public string GetDefaultSaveName() => _lastName;

    public void RefreshLoadList(FilterLoadName filter)
    {
        _listed = Saves.FindAll(save => filter(save.bpName));
        FilterLoadNames = _listed.ConvertAll(static save => save.bpName);
    }

    /// <summary>Asks before overwriting a save of the same name.</summary>
    public void HandleSave(string name)
    {
        if (Saves.Exists(save => save.bpName == name))
            GameDialog.Ask(LocalizationManager.Format("OverrideSaveFile", name), () => Write(name), alive);
        else
            Write(name);
    }

    public void HandleLoad(int index)
    {
        _lastName = _listed[index].bpName;
        banned.Clear();
        banned.AddRange(_listed[index].banPickList);
        onChanged();
    }

    public void HandleDelete(int index)
    {
        Saves.Remove(_listed[index]);
        onChanged();
    }

    public void HandleOnSaveVisibilityChanged(bool visible) { }
    public void HandleOnLoadVisibilityChanged(bool visible) { }

    private void Write(string name)
    {
        Saves.RemoveAll(save => save.bpName == name);
        Saves.Add(new CommonData.BanPickSaveInfo { bpName = _lastName = name, banPickList = [.. banned] });
        onChanged();
    }
}
