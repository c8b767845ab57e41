/*
 * Checks DES against ciphertexts with known answers, in both directions and with one key given per
 * call, and then against input that cannot be decrypted.
 */
using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.Data.Profile;

public sealed class CipherTests
{
    private static readonly DES Cipher = new([0x09, 0x06, 0x08, 0x0b, 0x07, 0x0a, 0x06, 0x09]);

    /// <summary>The expected values were encrypted by another program.</summary>
    [Theory]
    [InlineData("kestrel_bay_dim", "Der Panzer fährt, 坦克 123", "9trzNJvq2J6+yHYtLWFFME4b8tXCNye9CzmejglStXI=")]
    [InlineData("ab1", "", "IG27qwdV/9c=")]
    public void Texts_are_those_of_any_other_implementation(string key, string text, string packed)
    {
        Assert.Equal(packed, Cipher.DesEncrypt(text, key));
        Assert.Equal(text, Cipher.DesDecrypt(packed, key));
    }

    /// <summary>
    /// None of these may throw. "AAAA" is valid Base64 but holds three bytes, fewer than the eight
    /// of one DES block.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("no Base64")]
    [InlineData("AAAA")]
    [InlineData("9trzNJvq2J4=")]
    public void What_was_not_packed_here_gives_an_empty_text(string packed) => Assert.Equal("", Cipher.DesDecrypt(packed, "kestrel_bay_dim"));
}
