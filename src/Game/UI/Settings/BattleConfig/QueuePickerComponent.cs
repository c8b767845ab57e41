/*
 * Lists the player's queues, followed by the built-in ones, filtered by name, and reports the
 * selected one to the caller. Initialize must run before Show, because it supplies the queues, the
 * current one and the callbacks. Refresh fills _listed, from which BindRow fills the rows; each
 * row keeps its queue in Tag, where the click handlers find it. Changes to the player's queues end
 * in NoteChange, which informs the caller and refreshes the list. Vehicles are chosen on the
 * vehicle picker's page.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Vehicle queues of the player and of packages: to select one, and to create, rename, fill and delete the player's own.</summary>
public sealed class QueuePickerComponent : BattleConfigPage
{
    /// <summary>Maximum number of vehicles in a queue for online matches.</summary>
    public const int MatchQueueMaxVehicles = 5;

    /// <summary>A strip shows up to this many vehicles, and counts the rest.</summary>
    private const int MaxInStrip = 8;

    private readonly VehicleThumbnailBinder _thumbnails = new(maxConcurrentLoads: 4);
    /// <summary>
    /// _queues is the caller's own list, so additions and deletions reach it directly. _listed is
    /// the filtered copy to which the row indexes refer.
    /// </summary>
    private List<ClientUserVehicleQueue> _queues = [], _listed = [];
    private ClientUserVehicleQueue? _current;
    private Action<ClientUserVehicleQueue?>? _onSelected;
    private Action? _onDataChanged;
    private int _maxVehicles;

    internal override Control Root => view.QueueRoot;

    /// <param name="onSelected">Called with the selected queue, or null if it was deleted.</param>
    /// <param name="queues">The player's own queues, which are edited in place.</param>
    /// <param name="onDataChanged">Called after each change of the player's queues.</param>
    public void Initialize(Action<ClientUserVehicleQueue?> onSelected, ClientUserVehicleQueue? current, List<ClientUserVehicleQueue> queues, int maxVehicles, Action? onDataChanged) =>
        (_onSelected, _current, _queues, _maxVehicles, _onDataChanged) = (onSelected, current, queues, maxVehicles, onDataChanged);

    public override void Show()
    {
        // Clear the filter before Refresh reads it, or a word from the last visit would still hide
        // queues.
        view.QueueFilterField.SetQuietly("");
        Refresh();
        base.Show();
    }

    /// <summary>Replaces a container's content by a queue's name and vehicles, or by a note that there is none.</summary>
    public void BuildQueuePreview(Panel container, ClientUserVehicleQueue? queue)
    {
        // Release the thumbnails while the cards are still in the container; after Clear they
        // could not be found through it.
        _thumbnails.ResetCardsIn(container);
        container.Children.Clear();
        Control preview = ctrl.GetTemplate("tpl-bc-queue-preview")!.CloneInto(container);
        preview.Part<TextBlock>("name").Text = queue?.queueName;
        preview.Part<TextBlock>("name").IsVisible = queue is not null;
        TextBlock hint = preview.Part<TextBlock>("hint");
        // The last text also gets set for a valid queue, but the next line hides it then.
        hint.Text = LocalizationManager.Get(queue is null ? "NoQueueSelected" : queue.vehicleGuids.Count == 0 ? "QueueIsEmpty" : "NoVehicleInQueue");
        hint.IsVisible = !BaseGameMode.IsQueueValid(queue);
        if (queue is null)
            return;

        Panel strip = preview.Part<Panel>("strip");
        TemplateSlot chip = ctrl.GetTemplate("tpl-bc-chip")!;
        List<VehicleInfo> vehicles = VehicleInfoManager.Instance.ResolveVehicleGuids(queue.vehicleGuids);
        foreach (VehicleInfo vehicle in vehicles.Take(MaxInStrip))
            _thumbnails.BindCard(chip.CloneInto(strip), vehicle, strip.Children.Count);

        // Count all vehicles without a card, including those of removed packages.
        int rest = queue.vehicleGuids.Count - strip.Children.Count;
        // With 12 vehicles, of which 10 are installed, the strip has 8 cards and this shows +4. If
        // each vehicle has a card, it stays empty.
        preview.Part<TextBlock>("more").Text = rest > 0 ? $"+{rest}" : null;
    }

    public override void OnActivate()
    {
        view.QueueScrollList.MakeRow = MakeRow;
        view.QueueScrollList.BindRow = BindRow;
        // Rows that go out of use give up their thumbnails.
        view.QueueScrollList.UnbindRow = _thumbnails.ResetCardsIn;
        view.QueueFilterField.Changed += _ => Refresh();
        view.QueueBackButton.Click += (_, _) => GoBack();
        view.QueueCreateButton.Click += (_, _) => ctrl.Dialog.AskName("NewQueue", "", Create);
    }

    public override void OnDeactivate()
    {
        _thumbnails.DisposeAll();
        base.OnDeactivate();
    }

    private void Refresh()
    {
        // Later changes to _queues or the filter show only after another Refresh, as this makes a
        // new list.
        _listed = [.. _queues.Concat(BuiltInVehicleQueueManager.Instance.MatchVehicleQueue)
            .Where(queue => TextSearch.Finds(view.QueueFilterField.Value, queue.queueName))];
        view.QueueScrollList.ItemsSource = _listed;
        view.QueueEmptyHintLabel.IsVisible = _listed.Count == 0;
    }

    private Control MakeRow()
    {
        Control row = ctrl.GetTemplate("tpl-bc-queue-row")!.Clone();
        // Look up the queue on the click, not here: the row has no Tag yet, and may be bound to
        // another queue later.
        UDocUIUtil.OnClick(row.Part<Control>("preview"), () => Select(QueueOf(row)));
        row.Part<Button>("select").Click += (_, _) => Select(QueueOf(row));
        row.Part<Button>("edit").Click += (_, _) => Edit(QueueOf(row));
        row.Part<Button>("rename").Click += (_, _) => Rename(QueueOf(row));
        row.Part<Button>("delete").Click += (_, _) => Delete(QueueOf(row));
        return row;
    }

    private static ClientUserVehicleQueue QueueOf(Control row) => (ClientUserVehicleQueue)row.Tag!;

    private void BindRow(Control row, int index)
    {
        ClientUserVehicleQueue queue = _listed[index];
        row.Tag = queue;
        row.Classes.Set("g-selected", queue == _current);
        // A queue of 3 vehicles with a limit of 5 shows 3 / 5.
        row.Part<TextBlock>("count").Text = $"{queue.vehicleGuids.Count} / {_maxVehicles}";
        row.Part<Control>("tools").IsVisible = !queue.isReadOnly;
        row.Part<Control>("read-only").IsVisible = queue.isReadOnly;
        BuildQueuePreview(row.Part<Panel>("preview"), queue);
    }

    private void Select(ClientUserVehicleQueue queue)
    {
        _current = queue;
        // Close the page before the callback, so that the caller acts with the page already gone.
        Hide();
        _onSelected?.Invoke(queue);
    }

    private void Create(string name)
    {
        var queue = new ClientUserVehicleQueue { queueName = name };
        queue.EnsureGuid();
        _queues.Add(queue);
        // Clear the filter before NoteChange refreshes the list, or the new queue could be missing
        // from it.
        view.QueueFilterField.SetQuietly("");
        NoteChange();
        Edit(queue);
    }

    private void Edit(ClientUserVehicleQueue queue)
    {
        // The picker calls NoteChange when the player goes back, after it has written the vehicles
        // into the queue.
        ctrl.VehiclePicker.Initialize(queue, NoteChange, _maxVehicles);
        ctrl.VehiclePicker.Show();
    }

    private void Rename(ClientUserVehicleQueue queue) => ctrl.Dialog.AskName("Rename", queue.queueName, name =>
    {
        queue.queueName = name;
        NoteChange();
    });

    private void Delete(ClientUserVehicleQueue queue) => ctrl.Dialog.AskDelete(queue.queueName, () =>
    {
        _queues.Remove(queue);
        // The assignment clears _current before the callback runs, and passes null to it. Deleting
        // a queue that is not selected leaves the caller's selection alone.
        if (queue == _current)
            _onSelected?.Invoke(_current = null);
        NoteChange();
    });

    private void NoteChange()
    {
        _onDataChanged?.Invoke();
        Refresh();
    }
}
