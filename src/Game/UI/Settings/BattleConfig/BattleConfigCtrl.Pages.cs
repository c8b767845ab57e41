using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

// Pages that open in place of the form, and the rows that lead to them.
public sealed partial class BattleConfigCtrl
{
    /// <summary>Stack of open pages; the last one is visible.</summary>
    private readonly List<BattleConfigPage> _openPages = [];

    /// <summary>All rows that show a queue, with the callback that refreshes them after any queue was edited.</summary>
    private readonly List<(Control Row, Action Review)> _queueRows = [];

    /// <summary>Whether the screen was opened only to select vehicles, without a form behind the page.</summary>
    private bool _isPickerOnly;

    public PresetPickerComponent PresetPicker { get; private set; } = null!;
    public BanPickConfigComponent BanPick { get; private set; } = null!;
    public QueuePickerComponent QueuePicker { get; private set; } = null!;
    public VehiclePickerComponent VehiclePicker { get; private set; } = null!;
    public BattleConfigDialogComponent Dialog { get; private set; } = null!;

    /// <summary>Adds a row with a vehicle queue, and a button to choose another or edit it.</summary>
    /// <param name="queueList">The player's own queues. They are edited in place.</param>
    /// <param name="onSelected">Also called after queues were edited, with null if the chosen one was deleted.</param>
    /// <param name="onDataChanged">Saves the queues.</param>
    public void AddQueuePicker(string label, ClientUserVehicleQueue? current, List<ClientUserVehicleQueue> queueList, int maxVehicles,
        Action<ClientUserVehicleQueue?> onSelected, Action? onDataChanged)
    {
        Control row = AddRow("tpl-bc-queue", label);
        Panel preview = row.Part<Panel>("preview");
        _queueRows.Add((row, () => Choose(IsDeleted() ? null : current)));

        // The queue may have been deleted while this row did not exist.
        if (IsDeleted())
            Choose(null);
        else
            QueuePicker.BuildQueuePreview(preview, current);
        row.Part<Button>("button").Click += (_, _) =>
        {
            QueuePicker.Initialize(Choose, current, queueList, maxVehicles, onDataChanged + ReviewQueueRows);
            QueuePicker.Show();
        };

        bool IsDeleted() => current is { isReadOnly: false } && !queueList.Contains(current);

        void Choose(ClientUserVehicleQueue? queue)
        {
            current = queue;
            QueuePicker.BuildQueuePreview(preview, queue);
            onSelected(queue);
            Validate();
        }
    }

    /// <summary>
    /// Opens the screen only to select vehicles. Confirming calls <paramref name="onDone"/>; leaving calls <see cref="OnExitClicked"/>.
    /// </summary>
    public void ShowOnlyVehiclePicker(string title, ClientUserVehicleQueue queue, int maxVehicles, Action onDone)
    {
        ClearOptions();
        SetTitle(title);
        SetConfirmVisible(false);
        _isPickerOnly = true;

        // On this page the back button confirms the selection, which the back key must not do.
        _view.VehiclePickerBackButton.Classes.Remove(BackKey.AnswerClass);
        _view.VehiclePickerBackButton.Classes.Add("main");
        _view.VehiclePickerBackButton.Content = LocalizationManager.Get("Confirm");
        DockPanel.SetDock(_view.VehiclePickerBackButton, Dock.Right);
        VehiclePicker.Initialize(queue, onDone, maxVehicles);
        VehiclePicker.Show();
    }

    internal void OpenPage(BattleConfigPage page)
    {
        ClosePage(page);
        _openPages.Add(page);
        ShowTopPage();
    }

    internal void ClosePage(BattleConfigPage page)
    {
        _openPages.Remove(page);
        page.Root.IsVisible = false;
        ShowTopPage();
        Validate();
    }

    private void ShowTopPage()
    {
        foreach (BattleConfigPage page in _openPages)
            page.Root.IsVisible = page == _openPages[^1];
        _view.Sidebar.IsVisible = _view.ContentScroll.IsVisible = _openPages.Count == 0;
        _view.Header.IsVisible = _openPages.Count == 0 || _isPickerOnly;
    }

    private void ReviewQueueRows()
    {
        _queueRows.RemoveAll(entry => !_view.ContentContainer.IsLogicalAncestorOf(entry.Row));
        foreach ((_, Action review) in _queueRows.ToArray())
            review();
    }
}
