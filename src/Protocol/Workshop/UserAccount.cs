using ProtoBuf;

namespace WorkshopNetwork.Common;

/// <summary>The sender of a request.</summary>
[ProtoContract]
public sealed class UserAccount : WireRecord
{
    [ProtoMember(1)] public string Email { get; set; } = "";
    [ProtoMember(2), Hidden] public string Password { get; set; } = "";
    [ProtoMember(3), Hidden] public string AccessToken { get; set; } = "";
}

/// <summary>A request with the account of its sender.</summary>
public interface IUserAccountCommand
{
    UserAccount? UserAccount { get; set; }
}

public interface IErrorCodeResponse
{
    ErrorCode ErrorCode { get; }
}
