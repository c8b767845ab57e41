namespace Vantrel.Core;

/// <summary>Something that listens between two calls of its owner.</summary>
public interface IEventHandler
{
    void AddListeners();
    void RemoveListeners();
}
