using GServerSharedLibs.Security;
using Network.Common;

namespace Vantrel.Server;

/// <summary>A room of this battle server: a battle, or the review of one.</summary>
internal interface IBattle
{
    uint Uid { get; }

    /// <summary>Nothing more happens here.</summary>
    bool IsOver { get; }
    int PeopleCount { get; }

    /// <returns>Whether there was room; they are told either way.</returns>
    bool Join(IPeer link, JoinTicketPayload ticket, AvatarInfo avatar);

    void Receive(IPeer link, WireRecord message, int length);

    void Leave(IPeer link);

    void Tick();

    /// <summary>The server closes.</summary>
    void Close();
}
