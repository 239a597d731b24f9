# Writes the build's stamp beside the programs: the commit from which they are built, whether files were changed
# since, and the time. Players can only form a crew if the first two are the same, since different builds may
# follow different rules. Without git there is no stamp, except in an archive made by `git archive`.

# With these options, a copied folder with other access rights or another owner counts as the same game.
set(git git --git-dir=.git -c core.fileMode=false)
execute_process(COMMAND ${git} rev-parse --short=9 HEAD OUTPUT_VARIABLE commit OUTPUT_STRIP_TRAILING_WHITESPACE
    RESULT_VARIABLE failed ERROR_QUIET)
if(failed)
    string(REGEX MATCH "^[0-9a-f]........" commit "$Format:%H$") # `git archive` puts the commit here
    if(NOT commit)
        return()
    endif()
endif()
execute_process(COMMAND ${git} diff --quiet HEAD -- src assets RESULT_VARIABLE changed ERROR_QUIET)
set(modified false)
if(changed EQUAL 1)
    set(modified true)
endif()
set(facts "\"commit\": \"${commit}\", \"modified\": ${modified}, \"channel\": \"\"")
set(last "")
if(EXISTS ${STAMP})
    file(READ ${STAMP} last)
endif()
string(FIND "${last}" "${facts}" same)
if(same EQUAL -1)
    string(TIMESTAMP now "%Y-%m-%dT%H:%M:%SZ" UTC)
    file(WRITE ${STAMP} "{${facts}, \"builtUtc\": \"${now}\"}\n")
endif()
