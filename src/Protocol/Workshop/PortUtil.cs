using System.Net.NetworkInformation;

namespace WorkshopNetwork.Common;

public static class PortUtil
{
    /// <summary>Whether any program of this machine uses the port.</summary>
    public static bool IsPortInUse(int port)
    {
        IPGlobalProperties here = IPGlobalProperties.GetIPGlobalProperties();
        return here.GetActiveTcpListeners().Concat(here.GetActiveUdpListeners())
            .Concat(here.GetActiveTcpConnections().Select(static connection => connection.LocalEndPoint)).Any(end => end.Port == port);
    }
}
