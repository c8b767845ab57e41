using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>
/// Virtualized list with recycled rows: only visible rows exist, and each is bound to another item when it scrolls out.
/// <see cref="ItemsControl.ItemsSource"/> holds the items, or just one number for each row.
/// </summary>
public class VirtualizedList : ListBox
{
    /// <summary>Creates an empty row, for instance a clone of a <see cref="TemplateSlot"/>.</summary>
    public Func<Control> MakeRow { get; set; } = () => new TextBlock();

    /// <summary>Binds a row to the item with this index.</summary>
    public Action<Control, int>? BindRow { get; set; }

    /// <summary>Called before a row is refreshed, and when it is no longer shown.</summary>
    public Action<Control>? UnbindRow { get; set; }

    /// <summary>
    /// Whether clicks are accepted even if the rows have just changed. For lists that change all the time, where a click on the wrong row
    /// does no harm.
    /// </summary>
    public bool IsLive { get; set; }

    protected override Type StyleKeyOverride => typeof(ListBox);

    /// <summary>Sets the number of rows, and binds them again.</summary>
    /// <param name="count">The new number of rows.</param>
    /// <param name="fromTop">Whether to scroll to the top, as for a new page. Otherwise the scroll position is kept.</param>
    public void ShowRows(int count, bool fromTop = false)
    {
        // The rows below a removed one have moved up under the pointer, so the next click may be meant for another row.
        if (count < ItemCount && !IsLive)
            UiHost.Of(this)?.Input.IgnoreClicksUntilSeen(this);
        if (ItemCount == count)
            RefreshRows();
        else
            ItemsSource = Enumerable.Range(0, count).ToArray();
        if (fromTop && count > 0)
            ScrollIntoView(0);
    }

    /// <summary>Unbinds the visible rows and binds them again.</summary>
    public void RefreshRows()
    {
        foreach (Control container in GetRealizedContainers())
        {
            int index = IndexFromContainer(container);
            UnbindRow?.Invoke(RowIn(container));
            BindRow?.Invoke(RowIn(container), index);
        }
    }

    /// <summary>Binds the visible rows again without unbinding them, because they still show the same items.</summary>
    protected void BindAgain()
    {
        foreach (Control container in GetRealizedContainers())
            BindRow?.Invoke(RowIn(container), IndexFromContainer(container));
    }

    protected override bool NeedsContainerOverride(object? item, int index, out object? recycleKey)
    {
        // Recycle only rows of the same kind: the list may have shown another kind before.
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

        // Clear the selection, or the next item of this container would be selected too.
        container.ClearValue(IsSelectedProperty);
    }

    private static Control RowIn(Control container) => (Control)((ListBoxItem)container).Content!;
}
