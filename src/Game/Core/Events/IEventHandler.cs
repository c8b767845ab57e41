namespace Vantrel.Core;

/// <summary>Listens to events between two calls of its owner.</summary>
public interface IEventHandler
{
    void AddListeners();
    void RemoveListeners();
}
