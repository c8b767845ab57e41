namespace Vantrel.Engine;

/// <summary>Lets time pass for the timers of all elements on the screens.</summary>
public sealed class UiClock
{
    private readonly List<ElementTimers> _elements = [];
    private readonly List<ElementTimers> _turn = [];

    /// <summary>Called once a frame, after the screens have written their values.</summary>
    public void Advance(double seconds)
    {
        // Screens open and close meanwhile.
        _turn.Clear();
        _turn.AddRange(_elements);
        foreach (ElementTimers element in _turn)
            element.Pass((float)(seconds * 1000));
    }

    internal void Add(ElementTimers element) => _elements.Add(element);
    internal void Remove(ElementTimers element) => _elements.Remove(element);
}
