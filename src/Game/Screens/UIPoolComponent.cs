using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A pool of copies of a template, for lists and markers that change often. Copies that are given back are used again.</summary>
[LuaApi]
public sealed class UIPoolComponent : IDisposable
{
    private const int MaxSize = 10_000;

    private readonly TemplateSlot _prototype;
    private readonly Panel _parent;
    private readonly bool _isReparent;
    private readonly List<Control> _objectList = [];
    private readonly Stack<Control> _objectPool = [];

    /// <param name="prototype">The element to clone. Clones are added to the same panel.</param>
    /// <param name="preload">Number of clones that are created in advance.</param>
    /// <param name="isReparent">
    /// True for the rows of a list, where a hidden one would leave a gap. Otherwise those that wait keep their place with scale 0:
    /// best for markers, as nothing is laid out again.
    /// </param>
    public UIPoolComponent(TemplateSlot prototype, int preload = 0, bool isReparent = true)
    {
        _prototype = prototype;
        _parent = prototype.Parent as Panel ?? throw new ArgumentException($"The prototype '{prototype.Name}' does not stand in a panel.");
        _isReparent = isReparent;
        for (int i = 0; i < preload; i++)
            Get();
        Clear();
    }

    public int GetActiveCount() => _objectList.Count;

    /// <summary>Gives a visible copy of the template.</summary>
    public Control Get()
    {
        Control clone = _objectPool.Count > 0 ? _objectPool.Pop() : UIExtension.ActionOnCreate(_prototype);
        if (clone.Parent is null)
            _parent.Children.Add(clone);
        UIExtension.ActionOnGet(clone);
        _objectList.Add(clone);
        return clone;
    }

    /// <summary>Gives a copy back to the pool. It is an error to do this twice.</summary>
    public void Release(Control clone)
    {
        if (!_objectList.Remove(clone) && _objectPool.Contains(clone))
        {
            GameLog.Error(LogModule.UI, $"A clone of '{_prototype.Name}' was given back twice.");
            return;
        }

        if (_objectPool.Count >= MaxSize)
        {
            UIExtension.ActionOnDestroy(clone);
            return;
        }

        if (_isReparent)
            UIExtension.ActionOnRelease(clone);
        else
            clone.SetVisible(false);
        _objectPool.Push(clone);
    }

    public void Clear()
    {
        for (int i = _objectList.Count - 1; i >= 0; i--)
            Release(_objectList[i]);
    }

    public void Dispose()
    {
        Clear();
        foreach (Control clone in _objectPool)
            UIExtension.ActionOnDestroy(clone);
        _objectPool.Clear();
    }
}
