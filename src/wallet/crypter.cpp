/*
 * Derives a key and IV from a passphrase or takes them ready-made, then runs AES-256-CBC over
 * short secrets through OpenSSL. One of the two setters must succeed before Encrypt or Decrypt,
 * which refuse to work while the key is empty. The free functions at the end do both steps with a
 * crypter that lives for one call.
 */
#include "wallet/crypter.h"

#include <openssl/evp.h>

#include <memory>

namespace {

constexpr size_t kBlockSize = 16;

struct ContextDeleter
{
    void operator()(EVP_CIPHER_CTX* context) const { EVP_CIPHER_CTX_free(context); }
};
using Context = std::unique_ptr<EVP_CIPHER_CTX, ContextDeleter>;

} // namespace

bool CWalletCrypter::SetKeyFromPassphrase(const SecureString& strPassphrase, const std::vector<unsigned char>& vchSalt,
                                          uint32_t nIterations, uint32_t nMethod)
{
    // EVP_BytesToKey takes the count as an int, so a larger one would turn negative, and it reads
    // 8 salt bytes without being told their number.
    if (nIterations == 0 || nIterations > INT32_MAX || vchSalt.size() != WALLET_CRYPTO_SALT_SIZE || nMethod != 0)
        return false;
    // Filled aside and swapped in at the end, so a failed derivation leaves an earlier key as it
    // was.
    SecureBytes newKey(WALLET_CRYPTO_KEY_SIZE), newIv(kBlockSize);
    const int nSize = EVP_BytesToKey(
        EVP_aes_256_cbc(), EVP_sha512(), vchSalt.data(), reinterpret_cast<const unsigned char*>(strPassphrase.data()),
        static_cast<int>(strPassphrase.size()), static_cast<int>(nIterations), newKey.data(), newIv.data());
    if (nSize != static_cast<int>(WALLET_CRYPTO_KEY_SIZE))
        return false;
    key.swap(newKey);
    iv.swap(newIv);
    return true;
}

bool CWalletCrypter::SetKey(const SecureBytes& keyIn, const uint256& ivIn)
{
    if (keyIn.size() != WALLET_CRYPTO_KEY_SIZE)
        return false;
    key = keyIn;
    iv.assign(ivIn.begin(), ivIn.begin() + kBlockSize);
    return true;
}

bool CWalletCrypter::Encrypt(const SecureBytes& plaintext, std::vector<unsigned char>& ciphertext) const
{
    if (key.empty())
        return false;
    // Padding adds 1 to 16 bytes: a secret of 32 becomes 48, with 32 from the update and 16 from
    // the final call.
    ciphertext.assign(plaintext.size() + kBlockSize, 0);
    int nBody = 0, nEnd = 0;
    const Context context(EVP_CIPHER_CTX_new());
    if (!context || !EVP_EncryptInit_ex(context.get(), EVP_aes_256_cbc(), nullptr, key.data(), iv.data()) ||
        !EVP_EncryptUpdate(context.get(), ciphertext.data(), &nBody, plaintext.data(),
                           static_cast<int>(plaintext.size())) ||
        !EVP_EncryptFinal_ex(context.get(), ciphertext.data() + nBody, &nEnd))
        return false;
    ciphertext.resize(static_cast<size_t>(nBody + nEnd));
    return true;
}

bool CWalletCrypter::Decrypt(const std::vector<unsigned char>& ciphertext, SecureBytes& plaintext) const
{
    if (key.empty())
        return false;
    // OpenSSL may write up to a block more than it is given. Of 48 bytes the update yields 32 and
    // holds back the last block; the final call checks its padding and adds 0.
    plaintext.assign(ciphertext.size() + kBlockSize, 0);
    int nBody = 0, nEnd = 0;
    const Context context(EVP_CIPHER_CTX_new());
    if (!context || !EVP_DecryptInit_ex(context.get(), EVP_aes_256_cbc(), nullptr, key.data(), iv.data()) ||
        !EVP_DecryptUpdate(context.get(), plaintext.data(), &nBody, ciphertext.data(),
                           static_cast<int>(ciphertext.size())) ||
        !EVP_DecryptFinal_ex(context.get(), plaintext.data() + nBody, &nEnd))
        return false;
    plaintext.resize(static_cast<size_t>(nBody + nEnd));
    return true;
}

bool EncryptKeySecret(const SecureBytes& masterKey, const SecureBytes& secret, const uint256& iv,
                      std::vector<unsigned char>& crypted)
{
    CWalletCrypter crypter;
    return crypter.SetKey(masterKey, iv) && crypter.Encrypt(secret, crypted);
}

bool DecryptKeySecret(const SecureBytes& masterKey, const std::vector<unsigned char>& crypted, const uint256& iv,
                      SecureBytes& secret)
{
    CWalletCrypter crypter;
    return crypter.SetKey(masterKey, iv) && crypter.Decrypt(crypted, secret);
}
