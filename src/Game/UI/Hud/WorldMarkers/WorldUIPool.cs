using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Object pool of markers, by key. Markers that were not requested in a frame are hidden at its end and recycled.</summary>
public sealed class WorldUIPool<TKey, TItem> where TKey : notnull where TItem : WorldUIItem, new()
{
    private readonly Dictionary<TKey, TItem> _active = [];
    private readonly Stack<TItem> _pool = [];
    private readonly List<TKey> _stale = [];
    private Panel? _layer;
    private TemplateSlot? _template;
    private EWorldUIAnchor _anchor;
    private int _frame;

    public void Init(Panel layer, EWorldUIAnchor anchor, TemplateSlot template)
    {
        _layer = layer;
        _anchor = anchor;
        _template = template;
    }

    public void BeginFrame() => _frame++;

    /// <summary>Finds the active marker of a key, and keeps it for this frame.</summary>
    public bool TryTouch(TKey key, [System.Diagnostics.CodeAnalysis.NotNullWhen(true)] out TItem? item)
    {
        if (!_active.TryGetValue(key, out item))
            return false;

        item.LastSeenFrame = _frame;
        return true;
    }

    /// <summary>Returns the marker of a key, a recycled or new one if there is none.</summary>
    public TItem Acquire(TKey key)
    {
        if (TryTouch(key, out TItem? item))
            return item;

        if (!_pool.TryPop(out item))
        {
            item = new TItem();
            item.Build(_layer!, _anchor, _template!);
        }

        item.Holder.IsVisible = true;
        item.LastSeenFrame = _frame;
        item.Bind();
        _active.Add(key, item);
        return item;
    }

    public void EndFrame()
    {
        foreach ((TKey key, TItem item) in _active)
        {
            if (item.LastSeenFrame != _frame)
                _stale.Add(key);
        }

        foreach (TKey key in _stale)
        {
            _active.Remove(key, out TItem? item);
            item!.Hide();
            item.Holder.IsVisible = false;
            _pool.Push(item);
        }

        _stale.Clear();
    }

    /// <summary>Draws a marker above all others of its Z index.</summary>
    public void BringToFront(TItem item)
    {
        int at = _layer!.Children.IndexOf(item.Holder), last = _layer.Children.Count - 1;
        if (at != last)
            _layer.Children.Move(at, last);
    }

    public void Clear()
    {
        foreach (TItem item in _active.Values)
            item.Destroy();
        foreach (TItem item in _pool)
            item.Destroy();
        _active.Clear();
        _pool.Clear();
        _layer = null;
        _template = null;
        _frame = 0;
    }
}
