using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Rows of one kind, cloned once and used again: to build a form anew makes no elements.</summary>
/// <param name="template">Of a row.</param>
/// <param name="root">Where rows go unless <see cref="SetContainer"/> says otherwise.</param>
public sealed class UdocRowPool(TemplateSlot template, Panel root) : IDisposable
{
    private readonly Stack<Control> _free = [];
    private readonly List<Control> _live = [];

    /// <summary>Null for the root.</summary>
    private Panel? _container;

    /// <summary>Takes a row and adds it as the last one.</summary>
    /// <param name="create">Makes the object that knows the elements of a new row.</param>
    /// <param name="row">The row itself.</param>
    public T Get<T>(Func<Control, T> create, out Control row) where T : class
    {
        if (!_free.TryPop(out Control? taken))
        {
            taken = template.Clone();
            taken.Tag = create(taken);
        }

        // A search may have hidden it.
        taken.IsVisible = true;
        (_container ?? root).Children.Add(taken);
        _live.Add(taken);
        row = taken;
        return (T)taken.Tag!;
    }

    public void SetContainer(Panel? container) => _container = container;

    public void Reset()
    {
        foreach (Control row in _live)
        {
            (row.Parent as Panel)?.Children.Remove(row);
            _free.Push(row);
        }

        _live.Clear();
        _container = null;
    }

    public void Dispose()
    {
        Reset();
        foreach (Control row in _free)
            row.Tag = null;
        _free.Clear();
    }
}
