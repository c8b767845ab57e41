namespace Vantrel.Core;

/// <summary>
/// Something that the player has chosen or earned was changed. It comes in the frame after the change, once for any number of them.
/// Screens that show any of it hear this and read it again: other screens can lie over them and change it.
/// </summary>
public sealed class ProfileSavedEvent : IVtrEvent;
