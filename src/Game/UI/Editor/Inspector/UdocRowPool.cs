using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A panel that is being filled with rows, perhaps from several pools.</summary>
public sealed class RowPlace(Panel panel)
{
    public Panel Panel => panel;

    /// <summary>The place of the next row.</summary>
    public int Next { get; set; }
}

/// <summary>
/// Rows of one kind that are used again. To fill a form anew: <see cref="Reset"/>, take the rows, <see cref="End"/>. A row that
/// stands where the next one belongs stays there, for to take it out and put it in again costs more than all else.
/// </summary>
/// <param name="template">Of a row.</param>
/// <param name="root">Where rows go unless <see cref="SetPlace"/> says otherwise.</param>
public sealed class UdocRowPool(TemplateSlot template, Panel root) : IDisposable
{
    /// <summary>Rows of the last time that still stand somewhere, and rows that stand nowhere.</summary>
    private readonly HashSet<Control> _old = [];
    private readonly Stack<Control> _spare = [];
    private readonly List<Control> _live = [];

    private RowPlace _place = new(root);

    /// <summary>Takes a row and adds it as the last one.</summary>
    /// <param name="create">Makes the object that knows the elements of a new row.</param>
    /// <param name="row">The row itself.</param>
    public T Get<T>(Func<Control, T> create, out Control row) where T : class
    {
        Controls rows = _place.Panel.Children;
        if (_place.Next < rows.Count && _old.Remove(rows[_place.Next]))
        {
            row = rows[_place.Next];
        }
        else
        {
            if (!_spare.TryPop(out row!))
            {
                row = template.Clone();
                row.Tag = create(row);
            }

            rows.Insert(_place.Next, row);
        }

        // A search may have hidden it.
        row.IsVisible = true;
        _place.Next++;
        _live.Add(row);
        return (T)row.Tag!;
    }

    public void SetPlace(RowPlace place) => _place = place;

    public void Reset()
    {
        _old.UnionWith(_live);
        _live.Clear();
        _place = new RowPlace(root);
    }

    /// <summary>Takes away the rows that were not used again.</summary>
    public void End()
    {
        foreach (Control row in _old)
        {
            (row.Parent as Panel)?.Children.Remove(row);
            _spare.Push(row);
        }

        _old.Clear();
    }

    public void Dispose()
    {
        Reset();
        End();
        foreach (Control row in _spare)
            row.Tag = null;
        _spare.Clear();
    }
}
