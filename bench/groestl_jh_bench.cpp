/*
 * Measures each implementation of Groestl-512 and JH-512 by itself. The benchmarks are registered
 * while the program's static objects are initialised, because which of them exist depends on the
 * processor.
 */
#include "hashing/groestl.h"
#include "hashing/groestl_forms.h"
#include "hashing/jh.h"
#include "hashing/jh_forms.h"

#include <benchmark/benchmark.h>

#include <string>
#include <vector>

namespace {

// One line for each form that this processor can run.
template<typename Family, typename Form>
bool MeasureForms(const std::string& strName, std::span<const Form> forms)
{
    for (const Form& form : forms) {
        if (!form.fUsable)
            continue;
        // Runs long after this function has returned and holds the form by reference, so the forms
        // must live as long as the program.
        const auto measure = [&form](benchmark::State& state) {
            const std::vector<unsigned char> message(static_cast<size_t>(state.range(0)), 0x5a);
            unsigned char digest[64];
            typename Family::Context ctx;
            Family::Init(ctx);
            for (auto _ : state) {
                // Set again before each message, so that the chosen form is measured whatever Init
                // or Close leaves in the context.
                ctx.form = &form;
                Family::Update(ctx, message.data(), message.size());
                Family::Close(ctx, digest);
                benchmark::DoNotOptimize(digest);
            }
            state.SetBytesProcessed(state.iterations() * state.range(0));
        };
        const std::string strForm = strName + " (" + form.name + ")";
        benchmark::RegisterBenchmark(strForm.c_str(), measure)->Arg(64)->Arg(80)->Arg(1024)->Arg(8192);
    }
    // The value only serves to let a static initialiser make the calls. It must be true, or the &&
    // below would leave out JH.
    return true;
}

const bool fMeasured =
    MeasureForms<Groestl<512>>("Groestl-512", GroestlForms<16>()) && MeasureForms<Jh<512>>("JH-512", JhForms());

} // namespace
