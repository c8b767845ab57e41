namespace Vantrel.Engine;

/// <summary>Thrown when code changes the scene through an object that has been destroyed.</summary>
public sealed class ObjectGoneException(string name)
    : InvalidOperationException($"'{name}' has been destroyed. Ask Exists() before using an object kept from an earlier frame.");
