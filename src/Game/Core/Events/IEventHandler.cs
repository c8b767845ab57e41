namespace Vantrel.Core;

/// <summary>An object that listens to events from <see cref="AddListeners"/> until <see cref="RemoveListeners"/>.</summary>
public interface IEventHandler
{
    void AddListeners();
    void RemoveListeners();
}
