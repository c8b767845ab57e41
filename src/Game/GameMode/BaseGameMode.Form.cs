namespace Vantrel.Core;

// The form in which the player sets the battle up.
public abstract partial class BaseGameMode
{
    /// <summary>The form, while it is open.</summary>
    protected BattleConfigCtrl? _configCtrl;

    /// <summary>The player's saved settings for the mode.</summary>
    protected BattlePresetHelper? _presetHelper;

    /// <summary>Lets the player set the battle up, or leave the mode.</summary>
    /// <param name="fill">Adds the mode's rows.</param>
    /// <param name="onConfirmed">Called when the player has agreed and the form is gone.</param>
    protected void OpenForm(string title, Action<BattleConfigCtrl> fill, Action onConfirmed) =>
        UDocUIManager.Instance.ShowGameComponentUI<BattleConfigCtrl>(UDocUIEnum.BATTLE_CONFIG, ctrl =>
        {
            _configCtrl = ctrl;
            ctrl.OnExitClicked = ModeAPI.ExitMode;
            ctrl.OnConfirmClicked = () =>
            {
                CloseForm();
                onConfirmed();
            };
            ctrl.ClearOptions();
            ctrl.SetTitle(title);
            fill(ctrl);
        });

    /// <summary>Offers the maps on which there is nothing to do but fight. One is drawn to begin with.</summary>
    /// <param name="choose">Hears of the drawn one too.</param>
    protected static void AddMapSection(BattleConfigCtrl ctrl, Action<MapData?> choose)
    {
        List<MapData> maps = [.. MapDataManager.Instance.GetMapList(MapData.Mode.HostRandom)];
        MapData? drawn = MapDataManager.Instance.GetRandomEnabledMap(MapData.Mode.HostRandom) ?? maps.FirstOrDefault();
        choose(drawn);
        ctrl.AddSection("Map");
        ctrl.AddMapListView(maps, drawn is null ? 0 : maps.IndexOf(drawn), choose);
    }

    private void CloseForm()
    {
        _configCtrl = null;
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.BATTLE_CONFIG);
    }
}
