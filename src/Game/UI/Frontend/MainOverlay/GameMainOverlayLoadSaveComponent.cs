/*
 * Runs the save and load panels for whichever screen has connected its ILoadSaveHandler. Screens
 * open a panel by setting LoadVisibility or SaveVisibility; the listeners here then show the bar,
 * inform the handler and prepare the list or the name field. The handler owns the names, and rows
 * refer to them only by index, so RefreshFilterList must follow each change of the handler, the
 * filter or the saves.
 */
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Vantrel.Core.Interface;

namespace Vantrel.Core;

/// <summary>Save and load panels for the content of the current screen: a vehicle design or a campaign.</summary>
public sealed class GameMainOverlayLoadSaveComponent : GameMainOverlayComponent
{
    /// <summary>
    /// Null while no screen is connected. The panels can still open then, but saving, loading and
    /// deleting have no effect.
    /// </summary>
    private ILoadSaveHandler? _loadSaveHandler;
    private string _filterLoadName = "";

    public static GameMainOverlayLoadSaveComponent? Instance { get; private set; }

    /// <summary>Whether the load panel and the save panel are open. Screens set these values from their own buttons.</summary>
    public static PropValue<bool> LoadVisibility { get; } = new(false);
    public static PropValue<bool> SaveVisibility { get; } = new(false);

    /// <summary>Connects the panels to a screen.</summary>
    public void SetLoadSaveUICom(ILoadSaveHandler handler)
    {
        _loadSaveHandler = handler;
        RefreshFilterList();
    }

    /// <summary>Disconnects a screen that is closing. Does nothing if another one has already connected.</summary>
    public void ClearLoadSaveUICom(ILoadSaveHandler handler)
    {
        if (_loadSaveHandler != handler)
            return;

        // Comes before the handler is cleared, because the visibility listeners pass the change on
        // through _loadSaveHandler.
        ClosePanels();
        _loadSaveHandler = null;
    }

    public override void OnActivate()
    {
        Instance = this;
        TemplateSlot template = RootUI.GetTemplate("tpl-load-item")!;
        view.LoadList.MakeRow = () => new SaveRow(template.Clone(), this).Root;
        // Reads the field at each binding instead of capturing a handler, so existing rows also
        // serve a screen that connects later.
        view.LoadList.BindRow = (row, index) => SaveRow.Of(row).Bind(index, _loadSaveHandler);
        // The visibility values are static and can be set before this component is activated, so
        // the bars adopt them here.
        view.LoadBar.IsVisible = LoadVisibility.Get();
        view.SaveBar.IsVisible = SaveVisibility.Get();
        view.SaveBar.ClosesOnBack(ClosePanels);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(LoadVisibility, OnLoadVisibilityChanged);
        Listen(SaveVisibility, OnSaveVisibilityChanged);
        Listen(() => view.FilterLoadField.Changed += OnFilterChanged, () => view.FilterLoadField.Changed -= OnFilterChanged);
        view.SaveButton.Click += OnSave;
        view.SaveNameField.KeyDown += OnSaveNameKey;
        view.CloseLoadButton.Click += OnCloseLoad;
        view.LoadBar.Tapped += OnBackdropTapped;
        view.SaveBar.Tapped += OnBackdropTapped;
    }

    public override void OnDeactivate()
    {
        Instance = null;
        base.OnDeactivate();
    }

    private void RefreshFilterList()
    {
        if (_loadSaveHandler is not { } handler)
            return;

        // The handler has to rebuild FilterLoadNames first, as the number of rows is taken from
        // it.
        handler.RefreshLoadList(name => TextSearch.Finds(_filterLoadName, name));
        view.LoadList.ShowRows(handler.FilterLoadNames.Count);
    }

    private void OnFilterChanged(string filter)
    {
        _filterLoadName = filter;
        RefreshFilterList();
    }

    private void OnLoadVisibilityChanged(bool before, bool isOpen)
    {
        view.LoadBar.IsVisible = isOpen;
        _loadSaveHandler?.HandleOnLoadVisibilityChanged(isOpen);
        if (!isOpen)
            return;

        // Each opening starts unfiltered. The stored filter and the field are reset together, and
        // the list is then refreshed explicitly.
        _filterLoadName = "";
        view.FilterLoadField.SetQuietly("");
        RefreshFilterList();
    }

    private void OnSaveVisibilityChanged(bool before, bool isOpen)
    {
        view.SaveBar.IsVisible = isOpen;
        _loadSaveHandler?.HandleOnSaveVisibilityChanged(isOpen);
        if (!isOpen || _loadSaveHandler is not { } handler)
            return;

        // Select the text, so that typing replaces it.
        view.SaveNameField.Value = handler.GetDefaultSaveName();
        view.SaveNameField.Focus();
        view.SaveNameField.SelectAll();
    }

    private void OnSaveNameKey(object? sender, KeyEventArgs e)
    {
        // Enter does not save while a dialog is asking, so a key press meant for the question does
        // not save as well.
        if (e.Key == Avalonia.Input.Key.Enter && !GameDialog.IsAsking)
            OnSave(sender, e);
        else if (e.Key == Avalonia.Input.Key.Escape)
            ClosePanels();
    }

    private void OnSave(object? sender, RoutedEventArgs e)
    {
        // A name of blanks only, such as three spaces, trims to length 0. The panel then stays
        // open for another try.
        string name = view.SaveNameField.Value.Trim();
        if (name.Length == 0)
            return;

        if (_loadSaveHandler is { } handler)
        {
            handler.HandleSave(name);
            RefreshFilterList();
        }

        SaveVisibility.Set(false);
    }

    private void Load(int index)
    {
        // A row may still hold an index from a longer list. With three names, 0 to 2 are valid and
        // 3 is ignored.
        if (_loadSaveHandler is not { } handler || index >= handler.FilterLoadNames.Count)
            return;

        handler.HandleLoad(index);
        LoadVisibility.Set(false);
    }

    private void Delete(int index)
    {
        if (_loadSaveHandler is not { } handler || index >= handler.FilterLoadNames.Count)
            return;

        // Remembers the name along with the index, as the index alone could point to another save
        // by the time of the answer. If the list has become too short, ElementAtOrDefault gives
        // null, which differs from the name, and nothing is deleted.
        string name = handler.FilterLoadNames[index];
        GameDialog.Ask(LocalizationManager.Format("ConfirmDeleteSave", name), () =>
        {
            // The list may have changed while the question was open.
            if (_loadSaveHandler != handler || handler.FilterLoadNames.ElementAtOrDefault(index) != name)
                return;

            handler.HandleDelete(index);
            RefreshFilterList();
        }, AliveToken);
    }

    private static void OnCloseLoad(object? sender, RoutedEventArgs e) => LoadVisibility.Set(false);

    /// <summary>Closes the panels on a tap beside them.</summary>
    private static void OnBackdropTapped(object? sender, TappedEventArgs e)
    {
        // Taps on the controls inside a bar bubble up to it with the inner control as their
        // source. Only a tap on the bar itself has the bar as both source and sender.
        if (e.Source == sender)
            ClosePanels();
    }

    private static void ClosePanels()
    {
        LoadVisibility.Set(false);
        SaveVisibility.Set(false);
    }

    /// <summary>Row for a save, which the list reuses for other saves while the player scrolls.</summary>
    private sealed class SaveRow
    {
        private readonly TextBlock _name;
        /// <summary>
        /// The click handlers are attached once and read this field at the time of the click, so
        /// Bind only has to change it when the row is reused.
        /// </summary>
        private int _index;

        public SaveRow(Control root, GameMainOverlayLoadSaveComponent owner)
        {
            Root = root;
            root.Tag = this;
            _name = root.Part<TextBlock>("gmo-load-item-name");
            root.Part<Button>("gmo-load-item-load").Click += (_, _) => owner.Load(_index);
            root.Part<Button>("gmo-load-item-delete").Click += (_, _) => owner.Delete(_index);
        }

        public Control Root { get; }

        public static SaveRow Of(Control root) => (SaveRow)root.Tag!;

        public void Bind(int index, ILoadSaveHandler? handler)
        {
            _index = index;
            // An index beyond the list leaves the row blank instead of throwing.
            _name.Text = handler is not null && index < handler.FilterLoadNames.Count ? handler.FilterLoadNames[index] : "";
        }
    }
}

/// <summary>Gives other screens access to the save and load panels.</summary>
public static class GameMainLoadSaveUIComponent
{
    public static GameMainOverlayLoadSaveComponent? Instance => GameMainOverlayLoadSaveComponent.Instance;
    public static PropValue<bool> LoadVisibility => GameMainOverlayLoadSaveComponent.LoadVisibility;
    public static PropValue<bool> SaveVisibility => GameMainOverlayLoadSaveComponent.SaveVisibility;
}
