using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Core;

// What opens in place of the form, and the rows that lead there.
public sealed partial class BattleConfigCtrl
{
    /// <summary>The last one is seen.</summary>
    private readonly List<BattleConfigPage> _openPages = [];

    /// <summary>Of every row that shows a queue. Each looks at its queue again when any of them was edited.</summary>
    private readonly List<(Control Row, Action Review)> _queueRows = [];

    /// <summary>There is no form behind the vehicles: the screen was opened for them alone.</summary>
    private bool _isPickerOnly;

    public PresetPickerComponent PresetPicker { get; private set; } = null!;
    public BanPickConfigComponent BanPick { get; private set; } = null!;
    public QueuePickerComponent QueuePicker { get; private set; } = null!;
    public VehiclePickerComponent VehiclePicker { get; private set; } = null!;
    public BattleConfigDialogComponent Dialog { get; private set; } = null!;

    /// <summary>A queue with its vehicles, and the way to choose another one or to change them.</summary>
    /// <param name="queueList">The player's own queues. They are edited in place.</param>
    /// <param name="onSelected">Also called when the chosen queue was edited, and with null when it was deleted.</param>
    /// <param name="onDataChanged">Saves the queues.</param>
    public void AddQueuePicker(string label, ClientUserVehicleQueue? current, List<ClientUserVehicleQueue> queueList, int maxVehicles,
        Action<ClientUserVehicleQueue?> onSelected, Action? onDataChanged)
    {
        Control row = AddRow("tpl-bc-queue", label);
        Panel preview = row.Part<Panel>("preview");
        _queueRows.Add((row, () => Choose(IsDeleted() ? null : current)));

        // It may have gone while this row was not on the form.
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

    /// <summary>Uses the screen for nothing but a choice of vehicles. Its exit calls nothing but <see cref="OnExitClicked"/>.</summary>
    public void ShowOnlyVehiclePicker(string title, ClientUserVehicleQueue queue, int maxVehicles, Action onDone)
    {
        ClearOptions();
        SetTitle(title);
        SetConfirmVisible(false);
        _isPickerOnly = true;

        // It confirms, and the back key does not.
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
