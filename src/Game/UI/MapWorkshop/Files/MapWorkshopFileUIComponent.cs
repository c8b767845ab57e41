/*
 * Runs the file menu of the map editor and the dialogs for saving, loading and confirming a
 * deletion. OnActivate connects the buttons; entries added with OnEntry close the menu and do
 * nothing more while a map is loading. Saved and imported maps both end up in DoLoadMapAsync,
 * which validates the design and turns failures other than cancellation into a message and the
 * result false. The load dialog binds its rows by index to _loadListSource, which RefreshLoadList
 * replaces together with the row count.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Vantrel.Core.GameMode;

namespace Vantrel.Core.MapWorkshop;

/// <summary>File menu: saving, loading, deleting and exporting maps, and leaving.</summary>
public sealed class MapWorkshopFileUIComponent : MapWorkshopUIComponent
{
    private const float FailureMs = 3000;
    private const double MenuGap = 6;

    /// <summary>
    /// The list behind the rows on display. BindMapRow indexes it, so its length must match the
    /// count last given to ShowRows.
    /// </summary>
    private IReadOnlyList<SavedMap> _loadListSource = [];
    /// <summary>
    /// Name of the map whose deletion awaits an answer. Null if there is none, and then
    /// DeletePending deletes nothing.
    /// </summary>
    private string? _pendingDeleteName;
    private EditorDialog _menu = null!, _saving = null!, _loading = null!, _deleting = null!;

    public override void OnActivate()
    {
        (_menu, _saving, _loading) = (new EditorDialog(view.FileMenuOverlay), new EditorDialog(view.SaveDialog), new EditorDialog(view.LoadDialog));
        _deleting = new EditorDialog(view.DeleteConfirmDialog, CancelDeletion);

        view.FileButton.Click += (_, _) => ShowMenu();
        view.FileMenuOverlay.PointerPressed += (_, e) => HideMenuOnOutsidePress(e);
        OnEntry(view.FileSaveButton, AskForName);
        OnEntry(view.FileLoadButton, ShowMaps);
        OnEntry(view.FileExportButton, Export);
        OnEntry(view.FileSceneSettingsButton, () => Entity.Get<MapWorkshopSceneSettingsUIComponent>()?.ShowDialog());
        // Connected without OnEntry, so the check for a running load does not hold up leaving.
        view.FileExitButton.Click += (_, _) =>
        {
            _menu.Close();
            GameModeManager.Instance.TryExitGameMode();
        };
        view.ExitButton.Click += static (_, _) => GameModeManager.Instance.TryExitGameMode();

        view.SaveConfirmButton.Click += (_, _) => Save();
        UDocUIUtil.OnEnter(view.SaveNameField, Save);
        view.SaveCancelButton.Click += (_, _) => _saving.Close();
        view.LoadCloseButton.Click += (_, _) => _loading.Close();
        view.DeleteConfirmButton.Click += (_, _) => DeletePending();
        view.DeleteCancelButton.Click += (_, _) => CancelDeletion();
        // Both callbacks must be set before RefreshLoadList first calls ShowRows, which happens
        // when the load dialog is opened.
        view.LoadMapList.MakeRow = MakeMapRow;
        view.LoadMapList.BindRow = BindMapRow;
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<MapWorkshopImportMapEvent>(OnImported);
        Listen(gameMode.CurrentMapName, (_, _) => UpdateTitleLabel());
    }

    public override void BindL10n() => UpdateTitleLabel();

    public override void OnDeactivate()
    {
        Array.ForEach([_menu, _saving, _loading, _deleting], static dialog => dialog.Close());
        base.OnDeactivate();
    }

    /// <summary>Connects a menu entry. Its action runs after the menu has closed, unless a map is loading.</summary>
    public void OnEntry(Button entry, Action action) => entry.Click += (_, _) =>
    {
        _menu.Close();
        if (!TellIfLoading())
            action();
    };

    /// <summary>Replaces the open map. Asks first if it has unsaved changes.</summary>
    public static void ReplaceBy(string definedName, Action replace) =>
        GameModeManager.Instance.ReplaceWithConfirmation(LocalizationManager.Format("OpenSaveFile", definedName), replace);

    /// <summary>Replaces the open map by a design. An invalid design is rejected, and the map stays open.</summary>
    public async Task<bool> DoLoadMapAsync(DIYMapUserDefined design)
    {
        // The menu has checked this already, but a load can begin while a dialog is open, and
        // imports do not come through the menu at all.
        if (TellIfLoading())
            return false;

        // Validation comes before anything is changed, so a rejected design leaves both the open
        // map and the selection as they are.
        if (MapDesignValidator.FindFault(design) is { } fault)
        {
            GameLog.Error(LogModule.UI, $"The map '{design.definedName}' cannot be opened: {fault}");
            GameDialog.Tell(LocalizationManager.Format("MapNotOpened", design.definedName, fault));
            return false;
        }

        try
        {
            // The selected items belong to the map that is about to be replaced, so they are let
            // go before loading begins.
            Entity.Get<MapWorkshopSelectionUIComponent>()?.ClearSelection();
            await gameMode.LoadMapAsync(design);
            return true;
        }
        catch (BudgetExceededException)
        {
            // Must be caught ahead of the general handler below, which would report a network
            // problem instead.
            SceneBudgets.ReportExceeded(design.definedName);
            return false;
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            // The log gets the whole exception, the user a short toast. A cancelled load is not
            // caught here and reaches the caller as an exception.
            GameLog.Error(LogModule.UI, e.ToString());
            GameDialog.ShowToast(LocalizationManager.Get("NetworkException"), FailureMs);
            return false;
        }
    }

    /// <summary>
    /// Joins the check with its message, so a caller only has to stop when the result is true.
    /// </summary>
    private bool TellIfLoading()
    {
        if (gameMode.IsLoadingMap)
            GameDialog.ShowToast(LocalizationManager.Get("MW_Loading"));
        return gameMode.IsLoadingMap;
    }

    private void OnImported(MapWorkshopImportMapEvent import)
    {
        // An event without a design is ignored. Nobody awaits the load, so the task is handed to
        // Forget with a label.
        if (import.MapUserDefined is { } design)
            DoLoadMapAsync(design).Forget("Opening a shared map");
    }

    private void UpdateTitleLabel()
    {
        // Runs when the map's name changes and when the texts are translated. An empty name means
        // an unnamed map, which gets the plain title.
        string name = gameMode.CurrentMapName.Get();
        view.TitleLabel.Text = name.Length == 0 ? LocalizationManager.Get("MW_MapEditor") : LocalizationManager.Format("MW_MapEditorWithName", name);
    }

    private void ShowMenu()
    {
        _menu.Open();
        // Converts the point just below the button's lower left corner to overlay coordinates. For
        // a button 30 high at (10, 4), that is (10, 4 + 30 + 6) = (10, 40). If the point cannot be
        // translated, the menu goes to the overlay's origin.
        Point corner = view.FileButton.TranslatePoint(new Point(0, view.FileButton.Bounds.Height + MenuGap), view.FileMenuOverlay) ?? default;
        Canvas.SetLeft(view.FileMenu, corner.X);
        Canvas.SetTop(view.FileMenu, corner.Y);
    }

    private void HideMenuOnOutsidePress(PointerPressedEventArgs press)
    {
        // Presses on the menu itself also bubble up to the overlay, but with another source.
        // Without this test, pressing inside the menu would close it.
        if (press.Source == view.FileMenuOverlay)
            _menu.Close();
    }

    private void AskForName()
    {
        // Offers the current name, so saving again under the same name needs no typing.
        view.SaveNameField.Value = gameMode.CurrentMapName.Get();
        _saving.Open(view.SaveNameField);
    }

    private void Save()
    {
        // Spaces at the ends are dropped: "  Base " becomes "Base". A name of spaces alone counts
        // as empty, and the dialog stays open for another try.
        string name = view.SaveNameField.Value.Trim();
        if (name.Length == 0)
        {
            GameDialog.ShowToast(LocalizationManager.Get("PopSaveFileName"));
            return;
        }

        // The name is already held in a local variable, so the callback does not depend on the
        // dialog, which closes right after this call.
        MapDIYGameMode.IfComplete(() => gameMode.SaveMap(name, overwriteWithoutConfirm: false));
        _saving.Close();
    }

    private void Export()
    {
        // Exporting needs a named map. One without a name gets a toast and goes no further.
        if (gameMode.CurrentMapName.Get().Length == 0)
            GameDialog.ShowToast(LocalizationManager.Get("DIY_MapNameEmpty"));
        else
            MapDIYGameMode.IfComplete(() => gameMode.ExportMap());
    }

    private void ShowMaps()
    {
        // Reads the list at each opening, so maps saved since the last time are included.
        RefreshLoadList();
        _loading.Open();
    }

    private void RefreshLoadList()
    {
        _loadListSource = UserDIYMapDataManager.Instance.Saved;
        view.LoadMapList.ShowRows(_loadListSource.Count);
        SetVisible(view.LoadEmpty, _loadListSource.Count == 0);
    }

    private Control MakeMapRow()
    {
        Control row = ctrl.GetTemplate("tpl-load-map-item")!.Clone();
        // Rows are reused for other maps, so the handlers are attached once and look up the map in
        // Tag at the time of the click.
        row.Part<Button>("load-btn").Click += (_, _) => Load((SavedMap)row.Tag!);
        row.Part<Button>("delete-btn").Click += (_, _) => AskToDelete((SavedMap)row.Tag!);
        return row;
    }

    private void BindMapRow(Control row, int index)
    {
        SavedMap map = _loadListSource[index];
        // Must be set at each binding. Otherwise the row's buttons would load or delete the map
        // that it showed before.
        row.Tag = map;
        row.Part<TextBlock>("map-name").Text = map.Name;
        row.Part<TextBlock>("season-tag").Text = LocalizationManager.Get($"Season_{map.Head.season}");
        row.Part<TextBlock>("date").Text = LocalizationManager.Format("MW_ItemCount", map.ItemCount);
    }

    private void Load(SavedMap map)
    {
        _loading.Close();
        ReplaceBy(map.Name, () =>
        {
            // Read inside the callback, so the file is not touched unless the replacement goes
            // ahead. If it yields no design, the message names the path in place of a fault.
            if (map.Read() is { } design)
                DoLoadMapAsync(design).Forget("Opening a map");
            else
                GameDialog.Tell(LocalizationManager.Format("MapNotOpened", map.Name, map.FilePath));
        });
    }

    private void AskToDelete(SavedMap map)
    {
        _pendingDeleteName = map.Name;
        view.DeleteConfirmText.Text = LocalizationManager.Format("DeleteMapQuestion", map.Name);
        _deleting.Open();
    }

    private void DeletePending()
    {
        // Deletion comes before RefreshLoadList, so that the list no longer contains the map.
        // CancelDeletion serves as the common clean-up here: it clears the name, so a second press
        // deletes nothing.
        if (_pendingDeleteName is { } name)
            gameMode.DeleteMap(name);
        CancelDeletion();
        RefreshLoadList();
    }

    private void CancelDeletion()
    {
        _pendingDeleteName = null;
        _deleting.Close();
    }
}
