namespace Vantrel.Core;

/// <summary>
/// Raised in the frame after a save of the player's choices or progress was requested. Screens that show them must read
/// them again: other screens can lie on top and change them.
/// </summary>
public sealed class ProfileSavedEvent : IVtrEvent;
