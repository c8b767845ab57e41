namespace Vantrel.Core;

/// <summary>Names something that can be heard, by the GUID that its sound bank gives it.</summary>
public struct SoundEventRef(string guid) : IEquatable<SoundEventRef>
{
    public string guid = guid;

    public readonly bool IsEmpty => string.IsNullOrEmpty(guid);

    public readonly bool Equals(SoundEventRef other) => IsEmpty ? other.IsEmpty : guid == other.guid;
    public override readonly bool Equals(object? obj) => obj is SoundEventRef other && Equals(other);
    public override readonly int GetHashCode() => IsEmpty ? 0 : guid.GetHashCode();
    public override readonly string ToString() => guid ?? "";

    public static bool operator ==(SoundEventRef left, SoundEventRef right) => left.Equals(right);
    public static bool operator !=(SoundEventRef left, SoundEventRef right) => !left.Equals(right);
}
