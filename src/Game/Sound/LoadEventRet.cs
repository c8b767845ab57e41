namespace Vantrel.Core;

/// <summary>A sound that was asked for, if there is one.</summary>
public readonly record struct LoadEventRet(SoundInstance Instance, bool IsValid)
{
    public static LoadEventRet Invalid => default;
}
