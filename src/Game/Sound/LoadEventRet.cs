namespace Vantrel.Core;

/// <summary>The result of a sound request.</summary>
public readonly record struct LoadEventRet(SoundInstance Instance, bool IsValid)
{
    public static LoadEventRet Invalid => default;
}
