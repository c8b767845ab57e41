using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>
/// A list of any length. Only the rows in sight exist: each is made once and bound to another item when it scrolls out.
/// <see cref="ItemsControl.ItemsSource"/> holds the items, or just as many numbers as there are rows.
/// </summary>
public class VirtualizedList : ListBox
{
    /// <summary>Makes an empty row, for instance a clone of a <see cref="TemplateSlot"/>.</summary>
    public Func<Control> MakeRow { get; set; } = () => new TextBlock();

    /// <summary>Fills a row with the item of this number.</summary>
    public Action<Control, int>? BindRow { get; set; }

    /// <summary>Called when a row leaves its item.</summary>
    public Action<Control>? UnbindRow { get; set; }

    /// <summary>Its rows come and go by themselves all the time, and a press on the wrong one does no harm: it hears every press.</summary>
    public bool IsLive { get; set; }

    protected override Type StyleKeyOverride => typeof(ListBox);

    /// <summary>Shows so many rows, whose items have changed.</summary>
    /// <param name="count">How many there are now.</param>
    /// <param name="fromTop">They are others, as on the next page. Otherwise the place to which the player has scrolled stays.</param>
    public void ShowRows(int count, bool fromTop = false)
    {
        // Those below the one that has gone stand where it was.
        if (count < ItemCount && !IsLive)
            UiHost.Of(this)?.Input.IgnoreClicksUntilSeen(this);
        if (ItemCount == count)
            RefreshRows();
        else
            ItemsSource = Enumerable.Range(0, count).ToArray();
        if (fromTop && count > 0)
            ScrollIntoView(0);
    }

    /// <summary>Binds the rows in sight again, after their items have changed.</summary>
    public void RefreshRows()
    {
        foreach (Control container in GetRealizedContainers())
        {
            int index = IndexFromContainer(container);
            UnbindRow?.Invoke(RowIn(container));
            BindRow?.Invoke(RowIn(container), index);
        }
    }

    /// <summary>The same for rows that still show the same items.</summary>
    protected void BindAgain()
    {
        foreach (Control container in GetRealizedContainers())
            BindRow?.Invoke(RowIn(container), IndexFromContainer(container));
    }

    protected override bool NeedsContainerOverride(object? item, int index, out object? recycleKey)
    {
        // A list that has shown other rows before keeps them apart.
        recycleKey = MakeRow;
        return true;
    }

    protected override Control CreateContainerForItemOverride(object? item, int index, object? recycleKey) =>
        new ListBoxItem { Content = MakeRow() };

    protected override void PrepareContainerForItemOverride(Control container, object? item, int index) =>
        BindRow?.Invoke(RowIn(container), index);

    protected override void ClearContainerForItemOverride(Control container)
    {
        UnbindRow?.Invoke(RowIn(container));

        // Or the next item of this container would be chosen as well.
        container.ClearValue(IsSelectedProperty);
    }

    private static Control RowIn(Control container) => (Control)((ListBoxItem)container).Content!;
}
