using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A panel that is being filled with rows, perhaps from several pools.</summary>
public sealed class RowCursor(Panel panel)
{
    public Panel Panel => panel;

    /// <summary>The place of the next row.</summary>
    public int Index { get; set; }
}

/// <summary>
/// Rows of one kind that are used again. To fill a form anew: <see cref="Reset"/>, take the rows, <see cref="End"/>. A row that
/// stands where the next one belongs stays there, for to take it out and put it in again costs more than all else.
/// </summary>
/// <param name="template">Of a row.</param>
/// <param name="root">Where rows go unless <see cref="SetCursor"/> says otherwise.</param>
public sealed class UdocRowPool(TemplateSlot template, Panel root) : IDisposable
{
    /// <summary>Rows of the last time that still stand somewhere, and rows that stand nowhere.</summary>
    private readonly HashSet<Control> _reusable = [];
    private readonly Stack<Control> _free = [];
    private readonly List<Control> _live = [];

    private RowCursor _cursor = new(root);

    /// <summary>Takes a row and adds it as the last one.</summary>
    /// <param name="create">Makes the object that knows the elements of a new row.</param>
    /// <param name="row">The row itself.</param>
    public T Get<T>(Func<Control, T> create, out Control row) where T : class
    {
        Controls rows = _cursor.Panel.Children;
        if (_cursor.Index < rows.Count && _reusable.Remove(rows[_cursor.Index]))
        {
            row = rows[_cursor.Index];
        }
        else
        {
            if (!_free.TryPop(out row!))
            {
                row = template.Clone();
                row.Tag = create(row);
            }

            rows.Insert(_cursor.Index, row);
        }

        // A search may have hidden it.
        row.IsVisible = true;
        _cursor.Index++;
        _live.Add(row);
        return (T)row.Tag!;
    }

    public void SetCursor(RowCursor cursor) => _cursor = cursor;

    public void Reset()
    {
        _reusable.UnionWith(_live);
        _live.Clear();
        _cursor = new RowCursor(root);
    }

    /// <summary>Takes away the rows that were not used again.</summary>
    public void End()
    {
        foreach (Control row in _reusable)
        {
            (row.Parent as Panel)?.Children.Remove(row);
            _free.Push(row);
        }

        _reusable.Clear();
    }

    public void Dispose()
    {
        Reset();
        End();
        foreach (Control row in _free)
            row.Tag = null;
        _free.Clear();
    }
}
