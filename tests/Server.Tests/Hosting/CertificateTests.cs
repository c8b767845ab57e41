using System.Net;
using System.Net.Security;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Xunit;

namespace Vantrel.Tests;

public sealed class CertificateTests
{
    /// <summary>A certificate can expire while the server runs.</summary>
    [Fact]
    public async Task A_renewed_certificate_is_shown_without_a_restart()
    {
        string folder = Directory.CreateTempSubdirectory("tarnhold-certificate").FullName, certificate = Path.Combine(folder, "full.pem"), key = Path.Combine(folder, "key.pem");
        Write("first");
        int port = FindPort();
        await using (TestServer server = await TestServer.StartAsync(null, "--Web:Port", $"{port}", "--Web:LocalPort", "0", "--Kestrel:Certificates:Default:Path", certificate, "--Kestrel:Certificates:Default:KeyPath", key))
        {
            Assert.Equal("CN=first", await ReadNameAsync());
            Write("second");
            long start = Environment.TickCount64;
            while (await ReadNameAsync() != "CN=second")
            {
                Assert.InRange(Environment.TickCount64 - start, 0, 60_000);
                await Task.Delay(200, TestContext.Current.CancellationToken);
            }
        }

        Directory.Delete(folder, recursive: true);

        void Write(string name)
        {
            using var secret = ECDsa.Create(ECCurve.NamedCurves.nistP256);
            using X509Certificate2 made = new CertificateRequest($"CN={name}", secret, HashAlgorithmName.SHA256).CreateSelfSigned(DateTimeOffset.UnixEpoch, DateTimeOffset.UnixEpoch.AddYears(200));
            File.WriteAllText(key, secret.ExportPkcs8PrivateKeyPem());
            File.WriteAllText(certificate, made.ExportCertificatePem());
        }

        // The port is closed for a moment while the certificate changes.
        async Task<string> ReadNameAsync()
        {
            try
            {
                using var client = new TcpClient();
                await client.ConnectAsync(IPAddress.Loopback, port);
                await using var secure = new SslStream(client.GetStream(), leaveInnerStreamOpen: false, static (_, _, _, _) => true);
                await secure.AuthenticateAsClientAsync("localhost");
                return secure.RemoteCertificate!.Subject;
            }
            catch (Exception e) when (e is SocketException or IOException)
            {
                return "";
            }
        }
    }

    private static int FindPort()
    {
        using var free = new TcpListener(IPAddress.Loopback, 0);
        free.Start();
        return ((IPEndPoint)free.LocalEndpoint).Port;
    }
}
