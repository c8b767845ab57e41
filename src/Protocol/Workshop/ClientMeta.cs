using ProtoBuf;

namespace WorkshopNetwork.Common;

public enum Platform
{
    PlatformUnspecified = 0,
    PlatformWin64 = 1,
    PlatformAndroid = 2,
    PlatformIos = 3
}

public enum ClientVersion
{
    ClientVersionUnspecified = 0,
    ClientVersionAll = 1,
    ClientVersionCommon = 2,
    ClientVersionDefinition = 3
}

/// <summary>The renderer for which a package is made. Misspelt in the protocol.</summary>
public enum RenderPipline
{
    RenderPiplineUnspecified = 0,
    RenderPiplineAll = 1,
    RenderPiplineRpn = 2,
    RenderPiplineGlnx = 3
}

/// <summary>The engine for which a package is made.</summary>
public enum EngineVersion
{
    EngineVersionUnspecified = 0,
    EngineVersionQuelt2022 = 1,
    EngineVersionQuelt6 = 2
}

/// <summary>Describes the client that sends a request, since packages may be made for some clients only.</summary>
[ProtoContract]
public sealed class ClientMeta : WireRecord, IEquatable<ClientMeta>
{
    [ProtoMember(1)] public string ClientLang { get; set; } = "";
    [ProtoMember(2)] public Platform Platform { get; set; }
    [ProtoMember(3)] public ClientVersion ClientVersion { get; set; }
    [ProtoMember(4)] public RenderPipline RenderPipline { get; set; }
    [ProtoMember(5)] public int LibVersion { get; set; }
    [ProtoMember(6)] public EngineVersion EngineVersion { get; set; }

    /// <summary>Compares everything but the protocol version.</summary>
    public bool Equals(ClientMeta? other) =>
        other != null && ClientLang == other.ClientLang && Platform == other.Platform && ClientVersion == other.ClientVersion
        && RenderPipline == other.RenderPipline && EngineVersion == other.EngineVersion;

    public override bool Equals(object? other) => Equals(other as ClientMeta);

    public override int GetHashCode() => HashCode.Combine(ClientLang, Platform, ClientVersion, RenderPipline, EngineVersion);
}
