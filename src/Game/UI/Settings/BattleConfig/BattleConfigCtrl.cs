using Avalonia;
using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>
/// Form for setting up a battle, also used for other settings and for data. Its caller adds the content: sections with an entry in the
/// sidebar, boxes in them, and rows. Titles and labels are text keys.
/// </summary>
public sealed partial class BattleConfigCtrl : UIGameComponent
{
    private readonly Dictionary<string, Region> _regions = [];
    private BattleConfig_ViewBinding _view = null!;
    private Func<string?> _validate = static () => null, _getWarning = static () => null;

    /// <summary>Parents of the next box and the next row.</summary>
    private Panel _card = null!, _rows = null!;

    public Action? OnConfirmClicked { get; set; }
    public Action? OnExitClicked { get; set; }

    public override string GetLoadPath() => "battleconfig_ui.udoc";
    public override int GetUIOrder() => 4;
    public override Type GetViewType() => typeof(BattleConfig_ViewBinding);

    public void SetTitle(string title) => _view.HeaderTitle.Text = LocalizationManager.Get(title);
    public void SetConfirmText(string text) => _view.ConfirmButton.Content = LocalizationManager.Get(text);

    /// <param name="text">Text key of the exit button's text.</param>
    public void SetExit(string text, Action onClicked)
    {
        _view.ExitButton.Content = LocalizationManager.Get(text);
        OnExitClicked = onClicked;
    }

    public void SetConfirmVisible(bool visible) => _view.ConfirmButton.IsVisible = visible;
    public void SetConfirmEnabled(bool enabled) => _view.ConfirmButton.IsEnabled = enabled;

    /// <summary>Sets the form's checks, which run now and after changes. They return a message, or null.</summary>
    /// <param name="validate">Error check: a message disables the confirm button, and is shown beside it.</param>
    /// <param name="getWarning">Warning check: its message is shown in the same place, but does not prevent confirming.</param>
    public void SetChecks(Func<string?> validate, Func<string?>? getWarning = null)
    {
        (_validate, _getWarning) = (validate, getWarning ?? (static () => null));
        Validate();
    }

    /// <summary>Rebuilds the form after a choice that affects the other rows. Keeps the scroll position.</summary>
    public void Refill(Action fill)
    {
        Avalonia.Vector scrollOffset = _view.ContentScroll.Offset;
        fill();
        _view.ContentScroll.UpdateLayout();
        _view.ContentScroll.Offset = scrollOffset;
    }

    /// <summary>Empties the form.</summary>
    public void ClearOptions()
    {
        _view.SidebarNav.Children.Clear();
        _view.ContentContainer.Children.Clear();
        _regions.Clear();
        _queueRows.Clear();
        _chosenMap = null;
        SetChecks(static () => null);
        _view.ContentScroll.Offset = default;
        _card = _rows = _view.ContentContainer;
        _pictures.DisposeAll();
    }

    /// <summary>Begins a card with an entry in the sidebar.</summary>
    public void AddSection(string title)
    {
        Control card = GetTemplate("tpl-bc-card")!.CloneInto(_view.ContentContainer);
        card.Part<TextBlock>("title").Text = LocalizationManager.Get(title);
        _card = _rows = card.Part<Panel>("rows");

        var entry = (Button)GetTemplate("tpl-bc-nav")!.CloneInto(_view.SidebarNav);
        entry.Content = LocalizationManager.Get(title);

        // Of a card that is taller than the window, show the top.
        entry.Click += (_, _) => card.BringIntoView(new Rect(0, 0, 1, Math.Min(card.Bounds.Height, _view.ContentScroll.Viewport.Height)));
    }

    /// <summary>Begins a group of rows in the current card. It may have no title.</summary>
    public void AddBox(string title)
    {
        Control box = GetTemplate("tpl-bc-box")!.CloneInto(_card);
        TextBlock heading = box.Part<TextBlock>("title");
        heading.Text = LocalizationManager.Get(title);
        heading.IsVisible = title.Length > 0;
        _rows = box.Part<Panel>("rows");
    }

    /// <summary>Adds a part that depends on other rows. It is built now, and again whenever it is invalidated.</summary>
    public void BuildRegion(string key, Action buildContent)
    {
        var region = new Region(new StackPanel(), buildContent);
        _rows.Children.Add(region.Panel);
        _regions[key] = region;
        InvalidateRegion(key);
    }

    public void InvalidateRegion(string key)
    {
        if (!_regions.TryGetValue(key, out Region? region))
            return;

        (Panel card, Panel rows) = (_card, _rows);
        region.Panel.Children.Clear();
        _card = _rows = region.Panel;
        region.BuildContent();
        (_card, _rows) = (card, rows);
    }

    public override void OnActivate()
    {
        _view = (BattleConfig_ViewBinding)ViewResource;
        Dialog = AddChild<BattleConfigDialogComponent>();
        PresetPicker = AddChild<PresetPickerComponent>();
        BanPick = AddChild<BanPickConfigComponent>();
        QueuePicker = AddChild<QueuePickerComponent>();
        VehiclePicker = AddChild<VehiclePickerComponent>();
        ClearOptions();
    }

    public override void AddListeners()
    {
        // The form can also open during a battle, and covers it. Free the cursor first: disabling the keys releases the one that frees it,
        // and a moment of lock would move the pointer to the middle.
        MouseLockManager.Instance.AddUnLock(this);
        InputActionManager.Instance.AddDisable(this);
        _view.ConfirmButton.Click += OnConfirm;
        _view.ExitButton.Click += OnExit;
    }

    public override void OnShown()
    {
        base.OnShown();
        DamageReplayWindowVisibility.AddHide(this);
    }

    public override void OnDeactivate()
    {
        // In the reverse order: if the key that frees the cursor is still held, it takes over.
        if (InputActionManager.IsValid)
            InputActionManager.Instance.RemoveDisable(this);
        if (MouseLockManager.IsValid)
            MouseLockManager.Instance.RemoveUnLock(this);
        DamageReplayWindowVisibility.RemoveHide(this);
        _pictures.DisposeAll();
        base.OnDeactivate();
    }

    private void Validate()
    {
        string? obstacle = _validate();
        SetConfirmEnabled(obstacle is null);
        _view.ObstacleLabel.Text = obstacle ?? _getWarning();
        _view.ObstacleLabel.IsVisible = _view.ObstacleLabel.Text is not null;
    }

    private void OnConfirm(object? sender, RoutedEventArgs e) => OnConfirmClicked?.Invoke();
    private void OnExit(object? sender, RoutedEventArgs e) => OnExitClicked?.Invoke();

    private sealed record Region(Panel Panel, Action BuildContent);
}
