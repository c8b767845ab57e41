using MailKit.Net.Smtp;
using MailKit.Security;
using Microsoft.Extensions.Options;
using MimeKit;

namespace Vantrel.Server;

/// <summary>The section <c>Mail</c> of the settings: the SMTP server for e-mails to players. Without a host, none are sent.</summary>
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
    /// <summary>Limits the e-mails to one address, as anybody can request them.</summary>
    private readonly KeyedRateLimiter<string> _mailLimiter = new(time, burst: 3, TimeSpan.FromHours(6));

    public bool IsConfigured => settings.Value.Host.Length > 0;

    /// <summary>Sends an e-mail, within the limits. A failure is only logged: a player must not learn which addresses have accounts.</summary>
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

            // Only a mail server on this machine may lack encryption or a valid certificate.
            using var client = new SmtpClient();
            client.CheckCertificateRevocation = false;   // valid certificates would be refused where the revocation list cannot be fetched
            bool isHere = mail.Host is "localhost" or "127.0.0.1" or "::1";
            if (isHere)
                client.ServerCertificateValidationCallback = static (_, _, _, _) => true;
            await client.ConnectAsync(mail.Host, mail.Port, mail.Port switch
            {
                465 => SecureSocketOptions.SslOnConnect,
                _ when isHere => SecureSocketOptions.StartTlsWhenAvailable,
                _ => SecureSocketOptions.StartTls
            });
            if (mail.User.Length > 0)
                await client.AuthenticateAsync(mail.User, mail.Password);
            await client.SendAsync(message);
            await client.DisconnectAsync(quit: true);
        }
        catch (Exception e)
        {
            // Log the error here, since the caller does not wait for the result. The failed e-mail does not count for the limit of its address.
            _mailLimiter.Consume(to, amount: -1);
            log.LogError("An e-mail could not be sent through {Host}: {Problem}", mail.Host, e.Message);
        }
    }
}
