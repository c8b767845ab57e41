using Vantrel.Core.Interface;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Creates designs, and loads and saves them through the panels of the main overlay.</summary>
public sealed class VehicleWorkshopLoadSaveUIComponent : VehicleWorkshopUIComponent, ILoadSaveHandler
{
    private readonly List<YamlDIYVehicleInfo> _filterUserDefines = [];
    private Action? _onSaved;

    public List<string> FilterLoadNames { get; } = [];

    public override void OnActivate() => GameMainLoadSaveUIComponent.Instance?.SetLoadSaveUICom(this);

    public override void OnDeactivate()
    {
        GameMainLoadSaveUIComponent.Instance?.ClearLoadSaveUICom(this);
        base.OnDeactivate();
    }

    public void NewPreset() =>
        GameModeManager.Instance.ReplaceWithConfirmation(LocalizationManager.Get("NewPresetConfirm"), () => gameMode.AsyncLoadNewUserDefined(new DIYUserDefined()).Forget("a new design"));

    public void LoadPreset() => GameMainLoadSaveUIComponent.LoadVisibility.Set(true);

    /// <summary>Asks for a name.</summary>
    /// <param name="onSaved">Called after saving, to continue the action that required it.</param>
    public void SavePreset(Action? onSaved = null)
    {
        _onSaved = onSaved;
        GameMainLoadSaveUIComponent.SaveVisibility.Set(true);
    }

    public void RefreshLoadList(FilterLoadName filter)
    {
        FilterLoadNames.Clear();
        _filterUserDefines.Clear();
        if (!UserDIYDataManager.IsValid)
            return;

        foreach (YamlDIYVehicleInfo saved in UserDIYDataManager.Instance.yamlVehicleInfos.Where(saved => filter(saved.GetDefinedName()))
            .OrderBy(static saved => saved.GetDefinedName(), TextSearch.Order))
        {
            _filterUserDefines.Add(saved);
            FilterLoadNames.Add($"({saved.GetDisplayRank()}) {saved.GetDefinedName()}");
        }
    }

    public void HandleLoad(int index)
    {
        YamlDIYVehicleInfo saved = _filterUserDefines[index];
        GameModeManager.Instance.ReplaceWithConfirmation(LocalizationManager.Format("OpenSaveFile", saved.GetDefinedName()), () => LoadAsync(saved).Forget("a saved design"));
    }

    public void HandleDelete(int index) => UserDIYDataManager.Instance.DeleteDIYUserDefined(_filterUserDefines[index].GetDefinedName());
    public void HandleSave(string name) => SaveAsync(name, _onSaved).Forget("saving a design");
    public string GetDefaultSaveName() => gameMode.CurUserDefined.Get().definedName;
    public void HandleOnSaveVisibilityChanged(bool visible) { }
    public void HandleOnLoadVisibilityChanged(bool visible) { }

    private async Task SaveAsync(string name, Action? onSaved)
    {
        if (await gameMode.SaveUserDefined(name, overwriteWithoutConfirm: false, createThumbnail: true) && IsAlive)
            onSaved?.Invoke();
    }

    /// <summary>Opens a copy of a saved design, so that the player's changes do not affect the one in the list.</summary>
    private async Task LoadAsync(YamlDIYVehicleInfo saved)
    {
        DIYUserDefined? design = await saved.AsyncGetUserDefined();
        if (!IsAlive)
            return;

        if (design is null)
            GameDialog.Tell(LocalizationManager.Format("DesignIsBroken", LocalizationManager.Label(saved.GetDefinedName(), saved.Fault ?? "")));
        else
            await gameMode.AsyncLoadNewUserDefined(design.GetDeepCopied());
    }
}
