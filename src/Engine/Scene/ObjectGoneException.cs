namespace Vantrel.Engine;

/// <summary>Somebody tried to change the scene through an object that has been destroyed.</summary>
public sealed class ObjectGoneException(string name)
    : InvalidOperationException($"'{name}' has been destroyed. Ask Exists() before using an object kept from an earlier frame.");
