using MailKit.Net.Smtp;
using MailKit.Security;
using Microsoft.Extensions.Options;
using MimeKit;

namespace Vantrel.Server;

/// <summary>The section <c>Mail</c> of the settings: who sends letters to players. Without a host nobody does.</summary>
public sealed class MailSettings
{
    public string Host { get; set; } = "";
    public ushort Port { get; set; } = 587;
    public string User { get; set; } = "";
    public string Password { get; set; } = "";
    public string From { get; set; } = "";
}

public sealed class Mailer(IOptions<MailSettings> settings, SubnetQuotas quotas, TimeProvider time, ILogger<Mailer> log)
{
    /// <summary>Letters to one address: anybody may ask for them.</summary>
    private readonly KeyedRateLimiter<string> _mailLimiter = new(time, burst: 3, TimeSpan.FromHours(6));

    public bool IsConfigured => settings.Value.Host.Length > 0;

    /// <summary>A failure is for the operator; the player learns nothing about addresses.</summary>
    public async Task SendAsync(string to, string subject, string text)
    {
        if (!quotas.TryConsume(QuotaKind.Emails) || !_mailLimiter.TryConsume(to))
            return;

        MailSettings mail = settings.Value;
        try
        {
            using var message = new MimeMessage();
            message.From.Add(MailboxAddress.Parse(mail.From.Length > 0 ? mail.From : mail.User));
            message.To.Add(MailboxAddress.Parse(to));
            message.Subject = subject;
            message.Body = new TextPart("plain") { Text = text };

            // A server on this machine needs neither encryption nor a certificate that others vouch for; every other one does.
            using var client = new SmtpClient();
            client.CheckCertificateRevocation = false;   // good ones are refused where the list of revoked ones cannot be fetched
            bool isHere = mail.Host is "localhost" or "127.0.0.1" or "::1";
            if (isHere)
                client.ServerCertificateValidationCallback = static (_, _, _, _) => true;
            await client.ConnectAsync(mail.Host, mail.Port, mail.Port == 465 ? SecureSocketOptions.SslOnConnect : isHere ? SecureSocketOptions.StartTlsWhenAvailable : SecureSocketOptions.StartTls);
            if (mail.User.Length > 0)
                await client.AuthenticateAsync(mail.User, mail.Password);
            await client.SendAsync(message);
            await client.DisconnectAsync(quit: true);
        }
        catch (Exception e)
        {
            // Nobody waits for the letter, so whatever went wrong would be lost.
            _mailLimiter.Consume(to, amount: -1);
            log.LogError("An e-mail could not be sent through {Host}: {Problem}", mail.Host, e.Message);
        }
    }
}
