using GServerSharedLibs.Security;
using Network.Common;

namespace Vantrel.Server;

/// <summary>A room of this battle server: a battle, or the review of one.</summary>
internal interface IBattle
{
    uint Uid { get; }

    /// <summary>Whether the battle has ended, so that the server removes it.</summary>
    bool IsOver { get; }
    int PeopleCount { get; }

    /// <returns>False if the player was refused. The player is told in both cases.</returns>
    bool Join(IPeer link, JoinTicketPayload ticket, AvatarInfo avatar);

    void Receive(IPeer link, WireRecord message, int length);

    void Leave(IPeer link);

    void Tick();

    /// <summary>Ends the battle early.</summary>
    void Close();
}
