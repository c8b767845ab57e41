namespace Vantrel.Core;

/// <summary>A part of a unit that binds the player's input while the player drives the unit.</summary>
public interface IPawnInputBinding
{
    void BindPlayerInput(PlayerInputBinder binder);
}
