/*
 * Tells whether a port number is taken on this machine, from a momentary view of its listeners and
 * connections, so the answer can be outdated by the time the port is opened.
 */
using System.Net.NetworkInformation;

namespace WorkshopNetwork.Common;

public static class PortUtil
{
    /// <summary>Whether the port is in use on this machine.</summary>
    public static bool IsPortInUse(int port)
    {
        IPGlobalProperties here = IPGlobalProperties.GetIPGlobalProperties();
        // Compares only port numbers, so TCP and UDP count alike, on every local address.
        // Connections are included because their local ports are in use without a listener.
        return here.GetActiveTcpListeners().Concat(here.GetActiveUdpListeners())
            .Concat(here.GetActiveTcpConnections().Select(static connection => connection.LocalEndPoint)).Any(end => end.Port == port);
    }
}
