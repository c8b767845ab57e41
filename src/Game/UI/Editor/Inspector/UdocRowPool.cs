using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A panel that is being filled with rows, perhaps from several pools.</summary>
public sealed class RowCursor(Panel panel)
{
    public Panel Panel => panel;

    /// <summary>Index of the next row.</summary>
    public int Index { get; set; }
}

/// <summary>
/// Pool of rows of one kind. To rebuild a form, call <see cref="Reset"/>, get the rows, and call <see cref="End"/>. A row that is already
/// at the right position stays there: removing and adding it again costs more than everything else.
/// </summary>
/// <param name="template">Template of a row.</param>
/// <param name="root">Parent of the rows, unless <see cref="SetCursor"/> sets another.</param>
public sealed class UdocRowPool(TemplateSlot template, Panel root) : IDisposable
{
    /// <summary>Rows of the last form that have not been reused yet. Detached rows are in <see cref="_free"/>.</summary>
    private readonly HashSet<Control> _reusable = [];
    private readonly Stack<Control> _free = [];
    private readonly List<Control> _live = [];

    private RowCursor _cursor = new(root);

    /// <summary>Gets a row, recycled or new, and adds it at the cursor.</summary>
    /// <param name="create">Creates the object that holds a new row's elements.</param>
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

        // A search may have hidden the reused row.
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

    /// <summary>Removes the rows that were not reused.</summary>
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
