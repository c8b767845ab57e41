using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core.Interface;

/// <summary>Who drives a pawn, with what behaviour, and who must hear of a change.</summary>
/// <typeparam name="T">The behaviours of this kind of pawn.</typeparam>
public sealed class PawnPossession<T> where T : class, IPawnBehavior
{
    private readonly List<IPawnControlledComponent> _controlledComs = [];
    private IPawn? _pawn;

    public IController? Controller { get; set; }
    public T? Behavior { get; set; }

    public void Setup(IPawn pawn) => _pawn = pawn;

    /// <summary>Hands the pawn over. The caller adds the new behaviour to the unit's entity afterwards.</summary>
    public T OnPossessedBy(IController controller, T behavior)
    {
        RemoveBehavior();
        foreach (IPawnControlledComponent component in _controlledComs)
            component.OnControllerChanging();

        behavior.Pawn = _pawn;
        if (controller.IsPlayerController)
        {
            BaseInitSystem.MainPlayer = _pawn!.InitSystem;
            PlayerGameData.playerIdentity = _pawn.InitSystem?.GetIdentity();
        }

        Controller = controller;
        Behavior = behavior;
        foreach (IPawnControlledComponent component in _controlledComs)
            component.OnControllerChanged();
        return behavior;
    }

    public void OnUnPossessed()
    {
        RemoveBehavior();
        Controller = null;
    }

    /// <summary>Nobody drives it any more: its parts let go of what they were told last, and no longer read the player's keys.</summary>
    public void NotifyControllerChanged()
    {
        foreach (IPawnControlledComponent component in _controlledComs)
            component.OnControllerChanging();
        foreach (IPawnControlledComponent component in _controlledComs)
            component.OnControllerChanged();
    }

    public void RemoveBehavior()
    {
        if (Behavior is GameComponent { Entity: { } entity } component)
            entity.Remove(component);
        Behavior = null;
    }

    public bool TryGetBehavior<TBehavior>([NotNullWhen(true)] out TBehavior? behavior) where TBehavior : class
    {
        behavior = Behavior as TBehavior;
        return behavior is not null;
    }

    public void RegisterControlledComponent(IPawnControlledComponent? component)
    {
        if (component is not null && !_controlledComs.Contains(component))
            _controlledComs.Add(component);
    }

    public void UnregisterControlledComponent(IPawnControlledComponent component) => _controlledComs.Remove(component);

    /// <summary>Forgets everything without telling anybody: the pawn goes back to its pool.</summary>
    public void Reset()
    {
        Controller = null;
        Behavior = null;
        _pawn = null;
        _controlledComs.Clear();
    }
}
