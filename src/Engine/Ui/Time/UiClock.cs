namespace Vantrel.Engine;

/// <summary>Advances the timers of all elements on the screens.</summary>
public sealed class UiClock
{
    private readonly List<ElementTimers> _elements = [];
    private readonly List<ElementTimers> _turn = [];

    /// <summary>Must be called once a frame, after the screens have set their values.</summary>
    public void Advance(double seconds)
    {
        // Work on a copy, because timers open and close screens.
        _turn.Clear();
        _turn.AddRange(_elements);
        foreach (ElementTimers element in _turn)
            element.Pass((float)(seconds * 1000));
    }

    internal void Add(ElementTimers element) => _elements.Add(element);
    internal void Remove(ElementTimers element) => _elements.Remove(element);
}
