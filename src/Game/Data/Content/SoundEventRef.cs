using System.IO.Hashing;
using System.Text;

namespace Vantrel.Core;

/// <summary>Identifies a sound event by its GUID in the sound bank.</summary>
public struct SoundEventRef(string guid) : IEquatable<SoundEventRef>
{
    public string guid = guid;

    public readonly bool IsEmpty => string.IsNullOrEmpty(guid);

    /// <summary>An event of the game's own banks. Its GUID follows from its name.</summary>
    /// <param name="path">"bank/name".</param>
    public static SoundEventRef Named(string path) => new(new Guid(XxHash128.Hash(Encoding.UTF8.GetBytes(path))).ToString());

    public readonly bool Equals(SoundEventRef other) => IsEmpty ? other.IsEmpty : guid == other.guid;
    public override readonly bool Equals(object? obj) => obj is SoundEventRef other && Equals(other);
    public override readonly int GetHashCode() => IsEmpty ? 0 : guid.GetHashCode();
    public override readonly string ToString() => guid ?? "";

    public static bool operator ==(SoundEventRef left, SoundEventRef right) => left.Equals(right);
    public static bool operator !=(SoundEventRef left, SoundEventRef right) => !left.Equals(right);
}
